import { existsSync } from 'node:fs';
import { join, relative, sep } from 'node:path';

// Hermes, the phones' JavaScript engine, has no iterator helpers. Lint knows no types, so this catches a helper that is
// called straight on a new iterator; the phone tests catch the others.
const iterator = '[callee.object.callee.property.name=/^(keys|values|entries|matchAll)$/]';
const notOfObject = ':not([callee.object.callee.object.name="Object"])';
const helper = '[callee.property.name=/^(map|filter|take|drop|flatMap|reduce|toArray|forEach|some|every|find)$/]';

/** The rooms of the shared code. Each may import from those before it, and the files beside the rooms from none. */
const rooms = {
  'app/common': ['theme', 'navigation', 'requests', 'blocks', 'society'],
  'server/core': ['database', 'society', 'messages', 'documents', 'requests'],
};

const root = join(import.meta.dirname, '..');

/** Where a file stands in the order of its folder's rooms: -1 beside them, and nothing outside of the folder. */
function placeOf(path) {
  const [area, folder, room] = relative(root, path).split(sep);
  const order = rooms[`${area}/${folder}`];
  return order && { order, room, at: order.indexOf(room) };
}

export default {
  meta: { name: 'own' },
  rules: {
    'no-iterator-helpers': {
      create: context => ({
        [`CallExpression${iterator}${notOfObject}${helper}`]: node =>
          context.report({ node, message: 'Phones lack iterator helpers: spread the iterator into an array first.' }),
      }),
    },
    'no-phone-file-in-browser': {
      create: context => ({
        ImportDeclaration({ source, importKind }) {
          const browsers = join(context.filename, '..', source.value.replace(/\.tsx?$/, '.web$&'));
          if (importKind === 'type' || !/^\..*\.tsx?$/.test(source.value) || !existsSync(browsers)) return;
          context.report({ node: source, message: "Leave out the ending, or browsers get the phone's file too." });
        },
      }),
    },
    'rooms-one-way': {
      create(context) {
        const from = placeOf(context.filename);
        if (!from || context.filename.includes('.test.')) return {};
        const check = ({ source }) => {
          if (!source?.value.startsWith('.')) return;
          const to = placeOf(join(context.filename, '..', source.value));
          if (to?.order !== from.order || to.at <= from.at) return;
          context.report({ node: source, message: `"${to.room}" stands on "${from.room}", so this can't import it.` });
        };
        return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check };
      },
    },
  },
};
