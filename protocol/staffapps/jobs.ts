import { post, type ApiResponse } from '../endpoint.ts';

/** One job of a worker or vendor. Name, picture and number are the society's; `show_number` is a helper's unit. */
export type WorkerEngagement = {
  id: number;
  apartment_id: number;
  name: string;
  image: string;
  contact: string;
  show_number: string;
};

export const WORKER_SERVICE_LIST_URL = post<
  {},
  ApiResponse & { total: number; services: WorkerEngagement[]; unread_count: number }
>('service/all', { roles: ['worker', 'vendor'] });
