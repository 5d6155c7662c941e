import type { Place } from '../../protocol/society/societies.ts';
import { Refusal } from '../core/refusal.ts';
import type { Fields } from '../core/requests/answer.ts';
import { id, list } from '../core/requests/read.ts';

/**
 * India's states, by their GST state codes, and their larger cities. A city's id comes from its
 * position in the list, so add new ones at the end and never remove one.
 */
const india: Record<number, [state: string, cities: string]> = {
  1: ['Jammu and Kashmir', 'Srinagar, Jammu, Anantnag, Baramulla, Sopore, Kathua, Udhampur, Pulwama, Rajouri, Poonch'],
  2: [
    'Himachal Pradesh',
    'Shimla, Dharamshala, Solan, Mandi, Baddi, Kullu, Manali, Palampur, Nahan, Una, Hamirpur, Bilaspur, Chamba',
  ],
  3: [
    'Punjab',
    `Ludhiana, Amritsar, Jalandhar, Patiala, Bathinda, Mohali, Zirakpur, Kharar, Hoshiarpur, Batala, Pathankot, Moga,
    Abohar, Malerkotla, Khanna, Phagwara, Muktsar, Barnala, Rajpura, Firozpur, Kapurthala, Sangrur, Faridkot, Fazilka,
    Gurdaspur, Rupnagar, Mansa`,
  ],
  4: ['Chandigarh', 'Chandigarh'],
  5: [
    'Uttarakhand',
    `Dehradun, Haridwar, Roorkee, Haldwani, Rudrapur, Kashipur, Rishikesh, Nainital, Mussoorie, Ramnagar, Kotdwar,
    Almora, Pithoragarh`,
  ],
  6: [
    'Haryana',
    `Gurugram (Gurgaon), Faridabad, Panipat, Ambala, Yamunanagar, Rohtak, Hisar, Karnal, Sonipat, Panchkula, Bhiwani,
    Sirsa, Bahadurgarh, Jind, Kurukshetra, Kaithal, Rewari, Palwal, Jhajjar, Narnaul, Fatehabad, Hansi`,
  ],
  7: ['Delhi', 'Delhi, New Delhi'],
  8: [
    'Rajasthan',
    `Jaipur, Jodhpur, Kota, Bikaner, Ajmer, Udaipur, Bhilwara, Alwar, Bhiwadi, Bharatpur, Sikar, Pali, Sri Ganganagar,
    Tonk, Kishangarh, Beawar, Hanumangarh, Dholpur, Gangapur City, Sawai Madhopur, Churu, Jhunjhunu, Chittorgarh,
    Barmer, Makrana, Nagaur, Banswara, Bundi, Jaisalmer, Mount Abu, Neemrana`,
  ],
  9: [
    'Uttar Pradesh',
    `Lucknow, Kanpur, Ghaziabad, Noida, Greater Noida, Agra, Meerut, Varanasi, Prayagraj (Allahabad), Bareilly, Aligarh,
    Moradabad, Saharanpur, Gorakhpur, Firozabad, Jhansi, Muzaffarnagar, Mathura, Vrindavan, Ayodhya, Rampur,
    Shahjahanpur, Farrukhabad, Mau, Hapur, Etawah, Mirzapur, Bulandshahr, Sambhal, Amroha, Hardoi, Fatehpur, Raebareli,
    Orai, Sitapur, Bahraich, Modinagar, Unnao, Jaunpur, Lakhimpur, Hathras, Banda, Pilibhit, Barabanki, Khurja, Gonda,
    Mainpuri, Lalitpur, Etah, Deoria, Ghazipur, Sultanpur, Azamgarh, Bijnor, Basti, Ballia, Loni, Budaun, Kasganj,
    Shamli`,
  ],
  10: [
    'Bihar',
    `Patna, Gaya, Bhagalpur, Muzaffarpur, Purnia, Darbhanga, Bihar Sharif, Arrah, Begusarai, Katihar, Munger, Chhapra,
    Danapur, Saharsa, Sasaram, Hajipur, Dehri, Siwan, Motihari, Nawada, Bagaha, Buxar, Kishanganj, Sitamarhi, Jamalpur,
    Jehanabad, Aurangabad, Bettiah, Samastipur, Madhubani`,
  ],
  11: ['Sikkim', 'Gangtok, Namchi, Gyalshing, Mangan, Rangpo'],
  12: ['Arunachal Pradesh', 'Itanagar, Naharlagun, Pasighat, Tawang, Ziro, Tezu'],
  13: ['Nagaland', 'Dimapur, Kohima, Mokokchung, Tuensang, Wokha, Mon'],
  14: ['Manipur', 'Imphal, Thoubal, Kakching, Churachandpur, Ukhrul'],
  15: ['Mizoram', 'Aizawl, Lunglei, Champhai, Serchhip, Kolasib'],
  16: ['Tripura', 'Agartala, Udaipur, Dharmanagar, Kailashahar, Belonia'],
  17: ['Meghalaya', 'Shillong, Tura, Jowai, Nongstoin, Nongpoh'],
  18: [
    'Assam',
    `Guwahati, Silchar, Dibrugarh, Jorhat, Nagaon, Tinsukia, Tezpur, Bongaigaon, Dhubri, Diphu, North Lakhimpur,
    Karimganj, Sivasagar, Goalpara, Barpeta, Golaghat`,
  ],
  19: [
    'West Bengal',
    `Kolkata, Howrah, Salt Lake, New Town, Durgapur, Asansol, Siliguri, Maheshtala, Rajpur Sonarpur, Dum Dum, Baranagar,
    Barasat, Madhyamgram, Barrackpore, Bardhaman, Malda, Baharampur, Habra, Kharagpur, Santipur, Kalyani, Krishnanagar,
    Haldia, Midnapore, Balurghat, Bankura, Darjeeling, Alipurduar, Purulia, Jalpaiguri, Cooch Behar, Raiganj,
    Chandannagar, Serampore, Uttarpara, Raniganj, Bolpur, Nabadwip, Naihati, Panihati, Kamarhati, Bally, Uluberia,
    Chinsurah, Rishra, Bhatpara, Titagarh, Khardaha`,
  ],
  20: [
    'Jharkhand',
    `Ranchi, Jamshedpur, Dhanbad, Bokaro, Deoghar, Hazaribagh, Giridih, Ramgarh, Medininagar, Phusro, Adityapur,
    Chaibasa, Dumka`,
  ],
  21: [
    'Odisha',
    `Bhubaneswar, Cuttack, Rourkela, Berhampur, Sambalpur, Puri, Balasore, Bhadrak, Baripada, Jharsuguda, Jeypore,
    Bargarh, Angul, Rayagada, Balangir, Paradip, Dhenkanal, Kendujhar`,
  ],
  22: [
    'Chhattisgarh',
    `Raipur, Nava Raipur, Bhilai, Durg, Bilaspur, Korba, Rajnandgaon, Raigarh, Jagdalpur, Ambikapur, Dhamtari, Chirmiri,
    Mahasamund`,
  ],
  23: [
    'Madhya Pradesh',
    `Indore, Bhopal, Jabalpur, Gwalior, Ujjain, Sagar, Dewas, Satna, Ratlam, Rewa, Katni, Singrauli, Burhanpur, Khandwa,
    Bhind, Chhindwara, Guna, Shivpuri, Vidisha, Chhatarpur, Damoh, Mandsaur, Khargone, Neemuch, Pithampur, Narmadapuram,
    Itarsi, Sehore, Morena, Betul, Seoni, Datia, Nagda, Dhar, Balaghat, Shahdol`,
  ],
  24: [
    'Gujarat',
    `Ahmedabad, Surat, Vadodara, Rajkot, Gandhinagar, Bhavnagar, Jamnagar, Junagadh, Gandhidham, Anand, Navsari, Morbi,
    Nadiad, Surendranagar, Bharuch, Ankleshwar, Mehsana, Bhuj, Porbandar, Palanpur, Valsad, Vapi, Gondal, Veraval,
    Godhra, Patan, Kalol, Dahod, Botad, Amreli, Deesa, Jetpur, Himatnagar, Vallabh Vidyanagar, Bardoli, Sanand`,
  ],
  26: ['Dadra and Nagar Haveli and Daman and Diu', 'Silvassa, Daman, Diu'],
  27: [
    'Maharashtra',
    `Mumbai, Pune, Nagpur, Thane, Navi Mumbai, Nashik, Pimpri-Chinchwad, Kalyan, Dombivli, Vasai, Virar, Mira Road,
    Bhayandar, Panvel, Chhatrapati Sambhajinagar (Aurangabad), Solapur, Bhiwandi, Amravati, Nanded, Kolhapur,
    Ulhasnagar, Sangli, Miraj, Malegaon, Jalgaon, Akola, Latur, Dhule, Ahilyanagar (Ahmednagar), Chandrapur, Parbhani,
    Ichalkaranji, Jalna, Ambernath, Badlapur, Bhusawal, Satara, Karad, Beed, Yavatmal, Kamptee, Gondia, Barshi,
    Achalpur, Dharashiv (Osmanabad), Nandurbar, Wardha, Udgir, Hinganghat, Lonavala, Talegaon Dabhade, Baramati, Karjat,
    Khopoli, Palghar, Boisar, Ratnagiri, Alibag, Shirdi, Pandharpur, Washim, Buldhana, Hingoli, Gadchiroli, Bhandara`,
  ],
  29: [
    'Karnataka',
    `Bengaluru (Bangalore), Mysuru (Mysore), Hubballi (Hubli), Dharwad, Mangaluru (Mangalore), Belagavi (Belgaum),
    Kalaburagi (Gulbarga), Davanagere, Ballari (Bellary), Vijayapura (Bijapur), Shivamogga (Shimoga), Tumakuru (Tumkur),
    Raichur, Bidar, Hosapete, Gadag, Udupi, Manipal, Robertsonpet, Hassan, Bhadravati, Chitradurga, Kolar, Mandya,
    Chikkamagaluru, Gangavathi, Bagalkot, Ranebennuru, Karwar, Sirsi, Madikeri, Ramanagara, Doddaballapur, Hoskote,
    Chikkaballapur`,
  ],
  30: ['Goa', 'Panaji, Margao, Vasco da Gama, Mapusa, Ponda, Porvorim, Calangute'],
  31: ['Lakshadweep', 'Kavaratti, Agatti, Minicoy'],
  32: [
    'Kerala',
    `Thiruvananthapuram (Trivandrum), Kochi, Kozhikode (Calicut), Kollam, Thrissur, Kannur, Alappuzha, Kottayam,
    Palakkad, Malappuram, Manjeri, Thalassery, Ponnani, Vatakara, Kanhangad, Payyanur, Koyilandy, Parappanangadi,
    Kalamassery, Neyyattinkara, Tanur, Thrippunithura, Kayamkulam, Guruvayur, Aluva, Kasaragod, Changanassery,
    Pathanamthitta, Thodupuzha, Perumbavoor, Tirur, Kalpetta, Munnar`,
  ],
  33: [
    'Tamil Nadu',
    `Chennai, Coimbatore, Madurai, Tiruchirappalli (Trichy), Salem, Tirunelveli, Tiruppur, Avadi, Tambaram, Ambattur,
    Pallavaram, Tiruvottiyur, Vellore, Erode, Thoothukudi (Tuticorin), Dindigul, Thanjavur, Ranipet, Sivakasi, Karur,
    Udhagamandalam (Ooty), Hosur, Nagercoil, Kanchipuram, Kumarapalayam, Karaikudi, Neyveli, Cuddalore, Kumbakonam,
    Tiruvannamalai, Pollachi, Rajapalayam, Gudiyatham, Pudukkottai, Vaniyambadi, Ambur, Nagapattinam, Chengalpattu,
    Villupuram, Namakkal, Krishnagiri, Dharmapuri, Theni, Virudhunagar, Mayiladuthurai, Ramanathapuram, Kodaikanal,
    Tiruvallur`,
  ],
  34: ['Puducherry', 'Puducherry, Ozhukarai, Karaikal, Yanam, Mahe'],
  35: ['Andaman and Nicobar Islands', 'Port Blair'],
  36: [
    'Telangana',
    `Hyderabad, Secunderabad, Warangal, Nizamabad, Khammam, Karimnagar, Ramagundam, Mahabubnagar, Nalgonda, Adilabad,
    Suryapet, Siddipet, Miryalaguda, Jagtial, Mancherial, Kothagudem, Sangareddy, Kamareddy, Vikarabad`,
  ],
  37: [
    'Andhra Pradesh',
    `Visakhapatnam, Vijayawada, Guntur, Nellore, Kurnool, Rajamahendravaram (Rajahmundry), Tirupati, Kakinada, Kadapa,
    Anantapur, Vizianagaram, Eluru, Ongole, Nandyal, Machilipatnam, Adoni, Tenali, Chittoor, Hindupur, Proddatur,
    Bhimavaram, Madanapalle, Guntakal, Srikakulam, Dharmavaram, Gudivada, Narasaraopet, Tadipatri, Mangalagiri,
    Chilakaluripet, Amaravati, Kavali, Tadepalligudem, Amalapuram`,
  ],
  38: ['Ladakh', 'Leh, Kargil'],
};

const byName = (places: Place[]) => places.toSorted((one, other) => one.name.localeCompare(other.name));

export const states = byName(Object.entries(india).map(([state, [name]]) => ({ id: Number(state), name })));

export const citiesOf = (state_id: number): Place[] =>
  byName((india[state_id]?.[1].split(/,\s+/) ?? []).map((name, at) => ({ id: 1000 * state_id + at + 1, name })));

/** A picker posts a list of one id, or the empty text. */
const chosen = (value: unknown, label: string) => list(value, id, label)[0] ?? 0;

export const readState = (value: unknown) => chosen(value, 'State');

/** The state and the city that a form names. A place too small for the list has no city. */
export function readPlace({
  selectedState,
  selectedItems,
}: Fields<{ selectedState: unknown; selectedItems: unknown }>) {
  const state_id = readState(selectedState);
  const city_id = chosen(selectedItems, 'City');
  if (!india[state_id]) throw new Refusal('Please choose your state.');
  if (city_id && !citiesOf(state_id).some(city => city.id === city_id))
    throw new Refusal('Please choose a city of your state.');
  return { state_id, city_id };
}
