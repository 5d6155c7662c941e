import type { Role } from '../endpoint.ts';
import { adminMay, residentMay } from '../permissions.ts';
import * as complaints from './complaints.ts';
import { noticeKinds } from './notifications.ts';
import * as proposals from './proposals.ts';
import * as suggestions from './suggestions.ts';
import * as tasks from './tasks.ts';
import type { TicketView } from './tickets.ts';

/** The endpoints and permissions of each kind. `route` begins the names of its routes. */
export const ticketKinds = {
  complain: {
    list: complaints.COMPLAIN_LIST_URL,
    save: complaints.COMPLAIN_SAVE_URL,
    remove: complaints.COMPLAIN_DELETE_URL,
    thread: complaints.COMPLAIN_MESSAGE_LIST_URL,
    reply: complaints.COMPLAIN_MESSAGE_SAVE_URL,
    poll: complaints.COMPLAIN_GET_NEW_MESSAGE_URL,
    listPdf: complaints.COMPLAIN_DOWNLOAD_PDF_URL,
    detailsPdf: complaints.COMPLAIN_DOWNLOAD_DETAILS_PDF_URL,
    pictures: complaints.COMPLAINTS_UPLOAD_URL,
    route: 'Complain',
    notice: noticeKinds.complaint,
    may: {
      see: adminMay.seeComplaints,
      add: adminMay.addComplaint,
      edit: adminMay.editComplaint,
      remove: adminMay.deleteComplaint,
    },
    residentMay: residentMay.seeComplaints,
  },
  proposal: {
    list: proposals.PROPOSAL_LIST_URL,
    save: proposals.PROPOSAL_SAVE_URL,
    remove: proposals.PROPOSAL_DELETE_URL,
    thread: proposals.PROPOSAL_MESSAGE_LIST_URL,
    reply: proposals.PROPOSAL_MESSAGE_SAVE_URL,
    poll: proposals.PROPOSAL_GET_NEW_MESSAGE_URL,
    listPdf: proposals.PROPOSAL_DOWNLOAD_PDF_URL,
    detailsPdf: proposals.PROPOSAL_DOWNLOAD_DETAILS_PDF_URL,
    pictures: proposals.PROPOSAL_UPLOAD_URL,
    route: 'Proposal',
    notice: noticeKinds.proposal,
    may: {
      see: adminMay.seeProposals,
      add: adminMay.addProposal,
      edit: adminMay.editProposal,
      remove: adminMay.deleteProposal,
    },
    residentMay: residentMay.seeProposals,
  },
  suggestion: {
    list: suggestions.SUGGESTION_LIST_URL,
    save: suggestions.SUGGESTION_SAVE_URL,
    remove: suggestions.SUGGESTION_DELETE_URL,
    thread: suggestions.SUGGESTION_MESSAGE_LIST_URL,
    reply: suggestions.SUGGESTION_MESSAGE_SAVE_URL,
    poll: suggestions.SUGGESTION_GET_NEW_MESSAGE_URL,
    listPdf: suggestions.SUGGESTION_DOWNLOAD_PDF_URL,
    detailsPdf: suggestions.SUGGESTION_DOWNLOAD_DETAILS_PDF_URL,
    pictures: suggestions.SUGGESTION_UPLOAD_URL,
    route: 'Suggestion',
    notice: noticeKinds.suggestion,
    may: {
      see: adminMay.seeSuggestions,
      add: adminMay.addSuggestion,
      edit: adminMay.editSuggestion,
      remove: adminMay.deleteSuggestion,
    },
    residentMay: residentMay.seeSuggestions,
  },
  task: {
    list: tasks.TASK_LIST_URL,
    save: tasks.TASK_SAVE_URL,
    remove: tasks.TASK_DELETE_URL,
    thread: tasks.TASK_MESSAGE_LIST_URL,
    reply: tasks.TASK_MESSAGE_SAVE_URL,
    poll: tasks.TASK_GET_NEW_MESSAGE_URL,
    listPdf: tasks.TASK_DOWNLOAD_PDF_URL,
    detailsPdf: tasks.TASK_DOWNLOAD_DETAILS_PDF_URL,
    pictures: tasks.TASK_UPLOAD_URL,
    route: 'Task',
    notice: noticeKinds.task,
    may: { see: adminMay.seeTasks, add: adminMay.addTask, edit: adminMay.editTask, remove: adminMay.deleteTask },
    residentMay: residentMay.seeTasks,
  },
} as const;

/** What has a list and threads: the four kinds, and the to-dos. */
export const ticketViews = {
  ...ticketKinds,
  todo: {
    list: tasks.TODO_LIST_URL,
    thread: tasks.TODO_MESSAGE_LIST_URL,
    reply: tasks.TODO_MESSAGE_SAVE_URL,
    poll: tasks.TODO_GET_NEW_MESSAGE_URL,
    route: 'Todo',
    notice: noticeKinds.task,
    residentMay: residentMay.seeTasks,
  },
} as const;

/** The key of the record in the response with a thread. */
export const recordKeyOf = (view: TicketView, role: Role) =>
  view === 'suggestion' && role === 'admin' ? 'complain' : view;
