import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { meetingKind } from '../../protocol/community/announcement-kinds.ts';
import {
  MEETING_DETAILS_URL,
  MEETING_RESULT_PDF_DOWNLOAD_URL,
  MEETING_RESULT_SAVE_URL,
  MEETING_STATUS_UPDATE_URL,
  type Meeting,
  type MeetingReply,
} from '../../protocol/community/meetings.ts';
import { format, format_date } from '../../protocol/dates.ts';
import type { Versioned } from '../../protocol/endpoint.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { meetingAnswer } from '../../protocol/unit-status.ts';
import { assign_empty, same, toNumber } from '../../protocol/values.ts';
import type { Choice } from '../common/blocks/choices.tsx';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { Dialog } from '../common/blocks/dialogs.tsx';
import { Heading, TextField } from '../common/blocks/form.tsx';
import { Row } from '../common/blocks/list.tsx';
import { Button, Paused, Press } from '../common/blocks/press.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { DOWNLOAD_PDF, useAddress } from '../common/requests/downloads.ts';
import { useAction, useLoad, useMarksRead } from '../common/requests/loading.ts';
import { useRights } from '../common/requests/session.ts';
import { divider, ink } from '../common/theme/colors.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { font, s, space } from '../common/theme/theme.ts';
import {
  ItemAttachment,
  ItemFacts,
  ItemList,
  ShareButton,
  textFact,
  useItemHeader,
  type ItemRowProps,
  type ViewParams,
} from './announcement-blocks.tsx';
import { ReplyButtons, ReplyDialog, ReplyTag, UnitReplied } from './meeting-reply.tsx';

const titles = { admin: 'Meeting Request', user: 'Meeting Details' };

export const MeetingList = () => (
  <ItemList kind={meetingKind} title={useRole() === 'admin' ? 'Society Meeting' : 'Meetings'} ItemRow={MeetingItem} />
);

function MeetingItem({ item, onPress }: ItemRowProps) {
  const theme = useTheme();
  const isAdmin = useRole() === 'admin';
  const part = (pattern: string) => format(item.meeting_datetime, pattern);
  const date = (
    <View style={[s.center, styles.date]}>
      <Text style={[styles.day, { color: theme.primary }]}>{part('DD')}</Text>
      <Text style={theme.cardLabel}>{part('MMM')}</Text>
      <Text style={theme.caption}>{part('YYYY')}</Text>
    </View>
  );
  return (
    <Row
      onPress={onPress}
      left={date}
      beside={isAdmin ? <ShareButton item={item} pattern="DD MMM YYYY LT" /> : undefined}
    >
      <Text style={[theme.cardLabel, { color: isAdmin ? theme.primary : theme.credit_color }]}>{part('LT')}</Text>
      <Text numberOfLines={1} style={theme.cardTitle}>
        {item.name}
      </Text>
      <Text numberOfLines={2} style={theme.cardDescription}>
        {assign_empty(item.desc)}
      </Text>
    </Row>
  );
}

export function UserMeetingManage({ route }: ScreenProps<ViewParams>) {
  const load = useLoad(MEETING_DETAILS_URL, { id: route.params.data.id });
  useMarksRead(load);
  return (
    <DetailsPage title={titles.user} load={load}>
      {({ data, meeting_reject }) => (
        <>
          <ItemFacts item={data} textLabel="Agenda" />
          <Result meeting={data} />
          <ItemAttachment item={data} />
          <OwnReply meeting={data} reasons={meeting_reject} />
        </>
      )}
    </DetailsPage>
  );
}

export function AdminMeetingView({ navigation, route: { params } }: ScreenProps<ViewParams>) {
  const { isDenied, pwid } = useRights();
  const pdfAddress = useAddress(MEETING_RESULT_PDF_DOWNLOAD_URL);
  const load = useLoad(MEETING_DETAILS_URL, { id: params.data.id });
  useMarksRead(load);
  const header = useItemHeader(meetingKind, titles.admin, params, load.response?.data);
  // The whole committee is invited, but who is limited to a wing has no part in running the meetings of others.
  const isAddressed = ({ wing_id }: Meeting) => pwid === '0' || assign_empty(wing_id).split(',').includes(pwid);
  const download = ({ id, meeting_datetime }: Meeting) =>
    DOWNLOAD_PDF(pdfAddress({ id }), `Meeting_${format_date(meeting_datetime)}`);
  return (
    <DetailsPage {...header} load={load}>
      {({ data, meeting_reject }) => (
        <Paused when={load.outdated} style={s.gapWide}>
          <ItemFacts item={data} />
          <OwnReply meeting={data} reasons={meeting_reject} />
          <Result meeting={data} />
          {!isDenied(adminMay.writeMeetingResult, data) && <ResultButton meeting={data} />}
          {same(data.is_closed, 1) && <Button text="Download" icon="download" onPress={() => download(data)} />}
          {!isDenied(adminMay.seeParticipants) && isAddressed(data) && (
            <Button text="VIEW PARTICIPANTS" onPress={() => navigation.navigate('MeetingAttendList', { data })} />
          )}
          <ItemAttachment item={data} />
        </Paused>
      )}
    </DetailsPage>
  );
}

const Result = ({ meeting }: { meeting: Meeting }) => (
  <Facts facts={[textFact(meeting.result_note, 'Result', 'gavel')]} />
);

/** The reader's reply, and while the meeting is open the way to give or change it. */
function OwnReply({ meeting, reasons }: { meeting: Meeting; reasons?: Choice[] }) {
  const theme = useTheme();
  const isAdmin = useRole() === 'admin';
  const [changing, setChanging] = useState(false);
  const [asked, setAsked] = useState<number>();
  const [typed, setTyped] = useState<MeetingReply>();
  const options = {
    title: isAdmin ? titles.admin : titles.user,
    done(_: object, { status_id }: Partial<MeetingReply>) {
      setChanging(false);
      // By now the dialog may be open for the other reply, and closing it would look as if that one were saved.
      setAsked(open => (open === status_id ? undefined : open));
      setTyped(undefined);
    },
  };
  const asAdmin = useAction(MEETING_RESULT_SAVE_URL, options);
  const asResident = useAction(MEETING_STATUS_UPDATE_URL, options);
  const form = { result_text: assign_empty(meeting.result_note), approval_flag: true, result_modal_flag: false };
  const save = (reply: MeetingReply) =>
    isAdmin ? asAdmin.run({ ...meeting, ...reply, ...form }) : asResident.run({ ...meeting, ...reply });

  const isOpen = !same(meeting.is_closed, 1);
  const mayReply = isOpen && !same(meeting.may_reply, 0);
  const hasReplied = toNumber(meeting.is_attend) !== 0;
  const attends = same(meeting.is_attend, meetingAnswer.yes);
  const answer = (
    <View style={s.between}>
      <ReplyTag attends={attends} />
      {isOpen && (
        <Press label="Change Status" onPress={() => setChanging(true)} style={s.touch}>
          <Text style={[theme.cardTitle, styles.link]}>Change Status</Text>
        </Press>
      )}
    </View>
  );
  const given = hasReplied && (
    <Facts
      facts={[
        { icon: attends ? 'check' : 'remove', label: 'Will you attend?', value: answer },
        { icon: 'info-circle', label: 'Reason', value: meeting.reason_name },
        { icon: 'comment', label: 'Note', value: meeting.meeting_note },
      ]}
    />
  );
  return (
    <>
      {isAdmin && given}
      <UnitReplied {...meeting} />
      {mayReply && (changing || !hasReplied) && (
        <View style={s.gap}>
          <Heading text="Will you attend?" />
          <ReplyButtons yes="Yes" no="No" onPress={setAsked} />
        </View>
      )}
      {!isAdmin && given}
      {asked !== undefined && (
        <ReplyDialog
          reply={{ note: '', reject_reason_id: toNumber(meeting.reject_reason_id) || '', ...typed, status_id: asked }}
          reasons={reasons}
          busy={asAdmin.busy || asResident.busy}
          onSave={save}
          onClose={entered => {
            setTyped(entered);
            setAsked(undefined);
          }}
        />
      )}
    </>
  );
}

function ResultButton({ meeting }: { meeting: Meeting }) {
  const theme = useTheme();
  const [isOpen, setOpen] = useState(false);
  const [typed, setTyped] = useState<Versioned & { result_text: string }>();
  const save = useAction(MEETING_RESULT_SAVE_URL, {
    title: titles.admin,
    done() {
      setOpen(false);
      setTyped(undefined);
    },
  });
  // What is typed keeps the `version` of the text that it began with, also when the page reloads.
  const form = typed ?? { result_text: assign_empty(meeting.result_note), version: meeting.version };
  const submit = () => save.run({ ...meeting, ...form, approval_flag: false, result_modal_flag: true });
  return (
    <>
      <Button text="Meeting Result" onPress={() => setOpen(true)} />
      {isOpen && (
        <Dialog modal title="Meeting Result" onClose={() => setOpen(false)} saving={save.busy}>
          <Text style={theme.paragraph}>After saving the result text, the meeting will be closed.</Text>
          <TextField
            label="Note"
            kind="lines"
            value={form.result_text}
            onChange={result_text => setTyped({ ...form, result_text })}
          />
          <Button text="Submit" color={theme.credit_color} busy={save.busy} onPress={submit} />
        </Dialog>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  date: { width: 56, paddingRight: space.medium, borderRightWidth: 1, borderColor: divider },
  day: { fontFamily: font.bold, fontSize: 26, lineHeight: 30 },
  link: { color: ink.normal, fontSize: 14, textDecorationLine: 'underline' },
});
