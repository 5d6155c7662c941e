export * from './contact.tsx';
export * from './feedback.tsx';
export * from './help.tsx';
export * from './information.tsx';
export * from './introductions.tsx';
export * from './passwords.tsx';
export { MemberProfileForm as AdminProfile, MemberProfileForm as UserProfile } from './member-profile.tsx';
export { MemberProfileView as AdminProfileView, MemberProfileView as UserProfileView } from './member-profile.tsx';
export * from './person-profile.tsx';
