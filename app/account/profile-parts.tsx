import type { ReactNode } from 'react';
import type { DataResponse } from '../../protocol/endpoint.ts';
import { DetailsPage, emailFact, Facts, phoneFact } from '../common/blocks/details.tsx';
import { IconButton } from '../common/blocks/press.tsx';
import { Page } from '../common/blocks/screen.tsx';
import type { Load } from '../common/requests/loading.ts';
import type { Received } from '../common/requests/responses.ts';
import { PersonCover, type PersonLike } from '../common/society/people.tsx';

type Profile = PersonLike & {
  country_code_1: string;
  contact: string;
  country_code_2?: string;
  contact2?: string;
  email: string;
};
type ProfileLoad<Data> = Load<Received<DataResponse<Data>>>;
type CardProps<Data> = { load: ProfileLoad<Data>; onEdit: () => void; children?: (profile: Data) => ReactNode };

/** A person's or a member's own card: picture, name and contacts, then whatever else they have. */
export function ProfileCard<Data extends Profile>({ load, onEdit, children }: CardProps<Data>) {
  const profile = load.response?.data;
  return (
    <DetailsPage title="" load={load} right={profile && <IconButton icon="edit" label="Edit" onPress={onEdit} />}>
      {() =>
        profile && (
          <>
            <PersonCover person={profile} />
            <Facts
              facts={[
                phoneFact(profile.contact, profile.country_code_1),
                phoneFact(profile.contact2, profile.country_code_2),
                emailFact(profile.email),
              ]}
            />
            {children?.(profile)}
          </>
        )
      }
    </DetailsPage>
  );
}

/** Stands in for a profile form until its record has loaded. */
export const AwaitedForm = ({ load }: { load: ProfileLoad<unknown> }) => (
  <Page title="Profile" isForm load={load} waitText="Please Wait...">
    {() => null}
  </Page>
);
