import { StyleSheet, Text, View } from 'react-native';
import type { AccountingBook } from '../../protocol/accounting/books.ts';
import {
  DOWNLOAD_BALANCESHEET_URL,
  DOWNLOAD_PL_URL,
  REPORTS_BALANCESHEET_URL,
  REPORTS_PL_URL,
  type ReportGroup,
  type ReportTotal,
} from '../../protocol/accounting/reports.ts';
import { financialYear, format_date, monthSoFar } from '../../protocol/dates.ts';
import { adminMay } from '../../protocol/permissions.ts';
import { toNumber } from '../../protocol/values.ts';
import { Menu } from '../common/blocks/details.tsx';
import { PeriodBar, useFilter } from '../common/blocks/filter.tsx';
import { AmountLine } from '../common/blocks/money.tsx';
import { Frame, Scroll, Waiting } from '../common/blocks/screen.tsx';
import { BalanceCarousel } from '../common/blocks/totals.tsx';
import type { ScreenProps } from '../common/navigation/navigation.tsx';
import { useDownloadActions } from '../common/requests/downloads.ts';
import { useLoad } from '../common/requests/loading.ts';
import { listOf } from '../common/requests/responses.ts';
import { useRights } from '../common/requests/session.ts';
import { today } from '../common/requests/today.ts';
import { ink, surface } from '../common/theme/colors.ts';
import { useRole, useTheme } from '../common/theme/role.tsx';
import { font, s, space } from '../common/theme/theme.ts';

const reports = {
  AccoutingReportBS: {
    title: 'BalanceSheet',
    endpoint: REPORTS_BALANCESHEET_URL,
    download: DOWNLOAD_BALANCESHEET_URL,
    fileName: 'BalanceSheet',
    period: financialYear,
    headings: ['Liablities', 'Assets'],
  },
  AccoutingReportPL: {
    title: 'Income and Expenditure',
    endpoint: REPORTS_PL_URL,
    download: DOWNLOAD_PL_URL,
    fileName: 'INCOME_EXPENDITURE',
    period: monthSoFar,
    headings: ['Income', 'Expense'],
  },
};

export function Report({ route }: ScreenProps<{ balancesheet: AccountingBook }>) {
  const { title, endpoint, download, fileName, period, headings } = reports[route.name as keyof typeof reports];
  const book = route.params.balancesheet;
  const theme = useTheme();
  const { isDenied } = useRights();
  const isAdmin = useRole() === 'admin';
  const isSheet = route.name === 'AccoutingReportBS';
  const filter = useFilter(period(today()), { keepsEnd: isSheet });
  const load = filter.applyOnReload(useLoad(endpoint, { balancesheet_id: book.id, ...filter.applied }));
  const downloads = useDownloadActions({ ...filter.values, balancesheet_id: book.id });
  const report = load.stale ? undefined : load.response;
  const hasFixedPeriod = isSheet && !isAdmin;
  return (
    <Frame
      title={title}
      load={load}
      right={
        isAdmin &&
        !isDenied(adminMay.downloadReports) && <Menu actions={[report && downloads.pdf(download, fileName)]} />
      }
    >
      {!hasFixedPeriod && <PeriodBar filter={filter} onGo={load.reload} />}
      {!isSheet && <BalanceCarousel boxes={report?.balanceArr} />}
      {report ? (
        <Scroll load={load}>
          {hasFixedPeriod && (
            <Text style={theme.caption}>
              From: {format_date(filter.applied.start_date)} To: {format_date(filter.applied.end_date)}
            </Text>
          )}
          <Side heading={headings[0]} groups={report.liablities} totals={report.extra_lib} namesGroups={isSheet} />
          <Side heading={headings[1]} groups={report.assets} totals={report.extra_assets} namesGroups={isSheet} />
        </Scroll>
      ) : (
        <Waiting load={load} />
      )}
    </Frame>
  );
}

type SideProps = { heading: string; groups?: ReportGroup[]; totals?: ReportTotal[]; namesGroups: boolean };

function Side({ heading, groups, totals, namesGroups }: SideProps) {
  const theme = useTheme();
  return (
    <View>
      <View style={[s.between, styles.bar]}>
        <Text role="heading" style={theme.cardTitle}>
          {heading}
        </Text>
        <Text style={theme.cardTitle}>Amount</Text>
      </View>
      <View style={styles.lines}>
        {listOf(groups).map(group => (
          <View key={group.id}>
            {namesGroups && <Text style={styles.group}>{group.name}</Text>}
            <View style={namesGroups && styles.indented}>
              {listOf(group.accounts).map(({ name, current_amount }, at) => (
                <AmountLine
                  key={at}
                  label={name}
                  value={current_amount}
                  sign=""
                  color={toNumber(current_amount) < 0 ? theme.debit_color : theme.credit_color}
                />
              ))}
            </View>
          </View>
        ))}
        {listOf(totals).map(({ name, amount }, at) => (
          <AmountLine key={at} total label={name} value={amount} sign="" />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { padding: space.small, borderRadius: 4, backgroundColor: surface.shaded },
  lines: { paddingHorizontal: space.small },
  group: { marginTop: space.medium, color: ink.strong, fontFamily: font.bold, fontSize: 13 },
  indented: { paddingLeft: 10 },
});
