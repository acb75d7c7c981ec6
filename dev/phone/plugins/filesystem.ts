import * as fs from 'node:fs';
import { basename, dirname } from 'node:path';
import { localFile, phonePath, uriOf } from '../files.ts';
import type { Phone } from '../phone.ts';
import { PluginError } from '../plugin.ts';

interface Place {
  path: string;
  directory?: string;
  recursive?: boolean;
}
interface Content extends Place {
  data: string;
  encoding?: BufferEncoding;
}
interface Move {
  from: string;
  to: string;
  directory?: string;
  toDirectory?: string;
}

const failure = (number: number, message: string) =>
  new PluginError(message, `OS-PLUG-FILE-${String(number).padStart(4, '0')}`);
const isDirectory = (file: string) => fs.statSync(file, { throwIfNoEntry: false })?.isDirectory() ?? false;

/** Files in the phone's folder. Errors have the text of the real plugin. */
export function filesystem(phone: Phone) {
  const find = (path: string, directory?: string) => {
    const onPhone = phonePath(path, directory);
    const file = localFile(phone, onPhone);
    if (!file) throw failure(6, `Invalid '${path}' path.`);
    return { onPhone, file };
  };
  const findExisting = (method: string, path: string, directory?: string) => {
    const found = find(path, directory);
    if (fs.existsSync(found.file)) return found;
    throw failure(8, `'${method}' failed because file at '${found.onPhone}' does not exist.`);
  };
  const needParent = (file: string, recursive = false) => {
    if (recursive) fs.mkdirSync(dirname(file), { recursive });
    else if (!isDirectory(dirname(file)))
      throw failure(
        11,
        'Missing parent directory – possibly recursive=false was passed or parent directory creation failed.',
      );
  };
  const describe = (onPhone: string, file: string) => {
    const { size, mtimeMs, birthtimeMs } = fs.statSync(file);
    return {
      name: basename(onPhone),
      type: isDirectory(file) ? 'directory' : 'file',
      size,
      mtime: Math.round(mtimeMs),
      ctime: Math.round(birthtimeMs),
      uri: uriOf(onPhone),
    };
  };
  const remove = (method: string, { path, directory, recursive = false }: Place) => {
    const { file } = findExisting(method, path, directory);
    if (!recursive && isDirectory(file) && fs.readdirSync(file).length)
      throw failure(12, 'Cannot delete directory with children; received recursive=false but directory has contents.');
    fs.rmSync(file, { recursive: true });
  };
  const move = (method: string, { from, to, directory, toDirectory = directory }: Move) => {
    const source = findExisting(method, from, directory);
    const target = find(to, toDirectory);
    if (isDirectory(target.file))
      throw failure(10, `Directory at '${target.onPhone}' already exists, cannot be overwritten.`);
    needParent(target.file);
    return { source: source.file, target: target.file, uri: uriOf(target.onPhone) };
  };

  // The app's own directories are there from the start.
  for (const directory of ['files', 'documents', 'cache'])
    fs.mkdirSync(`${phone.folder}/${directory}`, { recursive: true });

  return {
    checkPermissions: () => ({ publicStorage: 'granted' }),
    requestPermissions: () => ({ publicStorage: 'granted' }),
    readFile({ path, directory, encoding }: Content) {
      const { file } = findExisting('readFile', path, directory);
      if (isDirectory(file)) throw failure(9, `'readFile' not supported for directories.`);
      return { data: fs.readFileSync(file, encoding ?? 'base64') };
    },
    writeFile({ path, directory, recursive, data, encoding }: Content) {
      const { onPhone, file } = find(path, directory);
      needParent(file, recursive);
      fs.writeFileSync(file, bytesOf(data, encoding));
      return { uri: uriOf(onPhone) };
    },
    appendFile({ path, directory, recursive, data, encoding }: Content) {
      const { file } = find(path, directory);
      needParent(file, recursive);
      fs.appendFileSync(file, bytesOf(data, encoding));
    },
    deleteFile: (place: Place) => remove('deleteFile', { ...place, recursive: false }),
    rmdir: (place: Place) => remove('rmdir', place),
    mkdir({ path, directory, recursive }: Place) {
      const { onPhone, file } = find(path, directory);
      if (fs.existsSync(file)) throw failure(10, `Directory at '${onPhone}' already exists, cannot be overwritten.`);
      needParent(file, recursive);
      fs.mkdirSync(file);
    },
    readdir({ path, directory }: Place) {
      const { onPhone, file } = findExisting('readdir', path, directory);
      if (!isDirectory(file)) throw failure(9, `'readdir' not supported for files, only directories are supported.`);
      return { files: fs.readdirSync(file).map(name => describe(`${onPhone}/${name}`, `${file}/${name}`)) };
    },
    stat({ path, directory }: Place) {
      const { onPhone, file } = findExisting('stat', path, directory);
      return describe(onPhone, file);
    },
    getUri: ({ path, directory }: Place) => ({ uri: uriOf(phonePath(path, directory)) }),
    rename(options: Move) {
      const { source, target } = move('rename', options);
      fs.renameSync(source, target);
    },
    copy(options: Move) {
      const { source, target, uri } = move('copy', options);
      fs.cpSync(source, target, { recursive: true });
      return { uri };
    },
  };
}

/** Without an encoding the data is base64, with or without the start of a data URL. */
const bytesOf = (data: string, encoding?: BufferEncoding) =>
  encoding ? Buffer.from(data, encoding) : Buffer.from(data.slice(data.indexOf(',') + 1), 'base64');
