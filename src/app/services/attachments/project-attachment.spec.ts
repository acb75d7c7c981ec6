import { fromServer } from '../store/from-server';
import { ProjectTS } from '../projects/project-ts';
import { ProjectAttachment } from './project-attachment';

it('a photo is queued without its picture', () => {
  const image = { imageName: 'leak.jpg', base64: 'AAAA', displayImagePrefix: '' };
  const photo = ProjectAttachment.createAttachment(image, 'a', fromServer(ProjectTS, { Id: 7, CompanyId: 4 }), 3);
  photo.setUri('file://leak.jpg');
  photo.setModuleName('SE');
  expect(ProjectAttachment.copyObjectWithoutBase64(photo)).toMatchObject({
    id: 'a',
    projectId: 7,
    companyId: 4,
    isQuote: false,
    name: 'leak.jpg',
    attachementFolderId: 3,
    image: null,
    uri: '',
    moduleName: 'TS',
  });
});
