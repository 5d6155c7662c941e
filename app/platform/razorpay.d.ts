declare module 'react-native-razorpay' {
  const checkout: { open: (options: object) => Promise<{ razorpay_payment_id: string }> };
  export default checkout;
}
