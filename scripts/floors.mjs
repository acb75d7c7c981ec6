// The lint rule that keeps the floors of the app apart: no import runs upwards.
import { dirname, join, relative, sep } from 'node:path';

/** The rooms of the app from the ground up. A room may import only from those before it. */
const ROOMS = [
  'base/basics',
  'base/device',
  'base/store',
  'base/server',
  'base/queue',
  'areas/prices',
  'areas/customers',
  'areas/sales',
  'areas/files',
  'areas/projects',
  'areas/company',
  'areas/time',
  'areas/stock',
  'areas/assets',
  'areas/attachments',
  'areas/audits',
  'areas/tasks',
  'areas/notes',
  'areas/billing',
  'areas/service',
  'areas/agenda',
  'components',
  'shell/reports',
  'shell/download',
  'shell/notifications',
  'shell/session',
  'pages',
];

const app = join(import.meta.dirname, '../src/app');

/** The position of a file's room in the list. Files directly in the app's folder stand above all rooms. */
function levelOf(file) {
  const path = relative(app, file).split(sep).join('/');
  if (!path.includes('/')) return ROOMS.length;
  const level = ROOMS.findIndex(room => path.startsWith(`${room}/`));
  return level < 0 && !path.startsWith('../') ? undefined : level;
}

const noWayUp = {
  meta: {
    type: 'problem',
    messages: {
      up: '{{ from }} must not know {{ to }}, which stands above it.',
      unknown: 'This folder is not among the rooms of scripts/floors.mjs.',
    },
  },
  create(context) {
    const level = levelOf(context.filename);
    const check = ({ source }) => {
      if (!String(source?.value).startsWith('.')) return;
      const target = levelOf(join(dirname(context.filename), source.value));
      if (target > level)
        context.report({ node: source, messageId: 'up', data: { from: ROOMS[level], to: ROOMS[target] ?? 'the app' } });
    };
    return {
      Program(node) {
        if (level === undefined) context.report({ node, messageId: 'unknown' });
      },
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    };
  },
};

export const floors = { rules: { 'no-way-up': noWayUp } };
