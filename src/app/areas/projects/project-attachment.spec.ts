import { fromServer } from '../../base/store/from-server';
import { ProjectAttachment } from './project-attachment';
import { ProjectTS } from './project-ts';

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
