import { useState, type ReactNode } from 'react';
import { Image, Text } from 'react-native';
import { format_date } from '../../protocol/dates.ts';
import {
  DOCUMENT_DELETE_URL,
  DOCUMENT_LIST_URL,
  DOCUMENT_UPLOAD_URL,
  DOCUMENT_USER_LIST_URL,
  DOCUMENT_USER_UNIT_LIST_URL,
  type DocumentCategory,
  type DocumentUnit,
  type SocietyDocument,
} from '../../protocol/facilities/documents.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { DEFAULT_IMAGE_URL } from '../../protocol/pictures.ts';
import { unitName } from '../../protocol/units.ts';
import { same, toNumber } from '../../protocol/values.ts';
import { openAttachment } from '../common/blocks/attachment-field.tsx';
import { DetailsPage, Facts } from '../common/blocks/details.tsx';
import { ListScreen, Row } from '../common/blocks/list.tsx';
import { Button } from '../common/blocks/press.tsx';
import { Frame, Waiting } from '../common/blocks/screen.tsx';
import { Tabs } from '../common/blocks/tabs.tsx';
import { useNavigation, type ScreenProps } from '../common/navigation/navigation.tsx';
import { useAction, useLoad, useMarksRead, type Load } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useCommitteeMay } from '../common/requests/session.ts';
import { deleteQuestion, EditMenu } from '../common/society/edit-menu.tsx';
import { UnitGrid } from '../common/society/unit-grid.tsx';
import { useRole, useTheme } from '../common/theme/role.tsx';

const isExpired = (document: SocietyDocument) => toNumber(document.is_actual_expired) !== 0;

function ExpiredBadge() {
  const theme = useTheme();
  const source = { uri: `${DEFAULT_IMAGE_URL}expired.png` };
  return <Image source={source} accessibilityLabel="Expired" resizeMode="contain" style={theme.document_badge_image} />;
}

type DocumentsProps = {
  title: string;
  load: Load<{ message?: string; data?: SocietyDocument[] }>;
  categories?: DocumentCategory[];
  /** Whose documents they are, if not the society's. */
  unit?: DocumentUnit;
  above?: ReactNode;
};

function Documents({ categories, unit, ...list }: DocumentsProps) {
  const { navigate } = useNavigation();
  const theme = useTheme();
  const showsPublic = useRole() === 'admin' && !unit;
  const may = useCommitteeMay();
  const society_category = listOf(categories);
  const add = () =>
    unit
      ? navigate('UserDocumentManage', { data: {}, unit, society_category })
      : navigate('DocumentManage', { data: {}, society_category });
  const row = (data: SocietyDocument) => {
    const expiry = unit && !toNumber(data.is_expired) ? '' : format_date(data.expired_date);
    const [visibility, color] = same(data.is_public, 1)
      ? ['Public', theme.credit_color]
      : ['Private', theme.debit_color];
    return (
      <Row
        onPress={() => navigate('DocumentView', { data, society_category })}
        right={isExpired(data) ? <ExpiredBadge /> : undefined}
      >
        <Text style={theme.cardTitle}>{data.name}</Text>
        {showsPublic && <Text style={[theme.cardLabel, { color }]}>{visibility}</Text>}
        {!!expiry && <Text style={theme.cardLabel}>{`Expiry Date: ${expiry}`}</Text>}
      </Row>
    );
  };
  return <ListScreen {...list} row={row} onAdd={list.load.response && may(adminMay.addDocument) ? add : undefined} />;
}

function SocietyDocuments({ above }: { above?: ReactNode }) {
  const load = useLoad(DOCUMENT_LIST_URL, useRole() === 'admin' ? { category_id: '' } : {});
  useMarksRead(load);
  return <Documents title="Documents" load={load} categories={load.response?.society_category} above={above} />;
}

/** The units, each with the number of its documents. */
function DocumentGrid({ above }: { above?: ReactNode }) {
  const { navigate } = useNavigation();
  const load = useLoad(DOCUMENT_USER_LIST_URL, {});
  const grid = load.response?.data;
  return (
    <Frame title="Documents" alertTitle="User Document" load={load}>
      {above}
      {load.response ? (
        <UnitGrid
          view="documents"
          wings={listOf(grid?.wings)}
          legend={listOf(grid?.legend)}
          selected_unit={grid?.documents}
          load={load}
          onUnit={(unit, wing) =>
            navigate('UserDocumentList', {
              data: { unit_id: unit.id!, flat_number: unitName(wing, unit), wing_id: Number(wing.id) },
            })
          }
        />
      ) : (
        <Waiting load={load} text="Please Wait..." />
      )}
    </Frame>
  );
}

export function DocumentTab() {
  const [tab, setTab] = useState<'Society' | 'User'>('Society');
  const tabs = <Tabs names={['Society', 'User']} chosen={tab} onChoose={setTab} />;
  return tab === 'Society' ? <SocietyDocuments above={tabs} /> : <DocumentGrid above={tabs} />;
}

export function DocumentList() {
  return <SocietyDocuments />;
}

export function AllUserDocumentList() {
  return <DocumentGrid />;
}

export function UnitDocumentList({ route }: ScreenProps<{ data: DocumentUnit }>) {
  const unit = route.params.data;
  const load = useLoad(DOCUMENT_USER_UNIT_LIST_URL, unit);
  return <Documents title={unit.flat_number} load={load} categories={load.response?.member_category} unit={unit} />;
}

export function DocumentView({
  navigation,
  route,
}: ScreenProps<{ data: SocietyDocument; society_category?: DocumentCategory[] }>) {
  const { data, society_category } = route.params;
  const isCommittee = useRole() === 'admin';
  const remove = useAction(DOCUMENT_DELETE_URL, {
    title: data.name,
    question: deleteQuestion,
    done: () => navigation.exitTo('DocumentTab'),
  });
  return (
    <DetailsPage
      title={data.name}
      right={
        <EditMenu
          edit={[adminMay.editDocument, () => navigation.navigate('DocumentManage', { data, society_category })]}
          remove={[adminMay.deleteDocument, () => remove.run(data)]}
        />
      }
    >
      <Facts
        facts={[
          { icon: 'tag', label: 'Name', value: data.name },
          { icon: 'file-text', label: 'Notes', value: data.notes },
          isCommittee && { icon: 'eye', label: 'Public', value: same(data.is_public, 1) ? 'Yes' : 'No' },
          {
            icon: 'calendar',
            label: 'Expiry Date',
            value: format_date(data.expired_date),
            right: isExpired(data) && <ExpiredBadge />,
          },
          isCommittee && { icon: 'user', label: 'Created By', value: data.updated_name },
        ]}
      />
      <Button text="Download" icon="download" onPress={() => openAttachment(DOCUMENT_UPLOAD_URL + data.attachment)} />
    </DetailsPage>
  );
}
