import {
  POLL_CLOSE_URL,
  POLL_DETAILS_URL,
  POLL_RESULT_PDF_DOWNLOAD_URL,
  PollAudience,
  type Poll,
} from '../../protocol/community/polls.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { same, toNumber } from '../../protocol/values.ts';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { Button, Paused } from '../common/blocks/press.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { confirm } from '../common/requests/alerts.ts';
import { DOWNLOAD_PDF, useAddress } from '../common/requests/downloads.ts';
import { useAction, useLoad, useMarksRead } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { s } from '../common/theme/theme.ts';
import { isClosed, isSecret, Note, PollQuestion, PollResults } from './poll-blocks.tsx';
import { DeletePollButton } from './poll-form.tsx';

export function AdminPollView({ navigation, route }: ScreenProps<{ data: { id: number } }>) {
  const { id } = route.params.data;
  const { isDenied } = useRights();
  const details = useLoad(POLL_DETAILS_URL, { id });
  useMarksRead(details);
  const poll = details.response?.data;
  const pdfAddress = useAddress(POLL_RESULT_PDF_DOWNLOAD_URL);
  const download = () => DOWNLOAD_PDF(pdfAddress({ poll_id: id }), 'Voting Result');
  return (
    <DetailsPage
      title="Voting Details"
      load={details}
      onBack={() => navigation.backTo('PollList')}
      right={!isDenied(adminMay.deletePoll, poll) && <DeletePollButton poll={{ ...poll, id }} />}
    >
      {({ data: poll }) => (
        <Paused when={details.outdated} style={s.gapWide}>
          <PollQuestion poll={poll} />
          {!isClosed(poll) && (
            <Facts
              heading="Options"
              facts={listOf(poll.options).map(({ option }, index) => ({ value: `${index + 1}. ${option}` }))}
            />
          )}
          <Note
            text={
              isSecret(poll)
                ? 'This is secret voting. Members vote will not be visible.'
                : 'This is open voting. Members vote will be visible after closed voting.'
            }
          />
          {isClosed(poll) ? (
            <PollResults poll={poll}>
              <Button text="Download" icon="download" onPress={download} />
            </PollResults>
          ) : (
            <WhileOpen poll={poll} />
          )}
          <Facts
            heading="Statistics"
            facts={[
              { value: `Total Units : ${toNumber(poll.total_unit)}` },
              { value: `Total Participated : ${toNumber(poll.voting_count)}` },
              { value: `Total Remaining : ${toNumber(poll.remaing_count)}` },
            ]}
          />
        </Paused>
      )}
    </DetailsPage>
  );
}

function WhileOpen({ poll }: { poll: Poll }) {
  const { navigate } = useNavigation();
  const { isDenied } = useRights();
  const close = useAction(POLL_CLOSE_URL, { title: 'Voting Close' });
  const askToClose = async () => {
    if (await confirm('Close Voting', 'Are you sure?')) await close.run({ id: poll.id });
  };
  return (
    <>
      {!same(poll.member_type_id, PollAudience.committee) && (
        <Note text="For your Vote Go to My Properties and select your property as member." />
      )}
      {!isDenied(adminMay.closePoll, poll) && <Button text="Close Voting" busy={close.busy} onPress={askToClose} />}
      <Button text="View Participants" onPress={() => navigate('PollWing', { data: poll })} />
    </>
  );
}
