import * as gates from '../../security/gates.tsx';

export const screens = { ...gates };
