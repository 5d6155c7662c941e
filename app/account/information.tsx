import { WEBSITE_URL } from '../../protocol/account/links.ts';
import { Frame } from '../common/blocks/screen.tsx';
import { WebPage } from '../common/blocks/web-page.tsx';

const Information = ({ title, page }: { title: string; page: string }) => (
  <Frame title={title} simple>
    <WebPage title={title} uri={`${WEBSITE_URL}${page}?app=true`} />
  </Frame>
);

export const AdminTOC = () => <Information title="Terms and Conditions" page="terms-and-conditions" />;
export const AdminAboutus = () => <Information title="About us" page="about-us" />;
export const AdminPrivacy_Policy = () => <Information title="Privacy Policy" page="privacy-policy" />;
