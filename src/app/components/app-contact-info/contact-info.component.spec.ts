import { TestBed } from '@angular/core/testing';
import { PopoverController } from '@ionic/angular/popover-controller';
import { withServer } from '../../../testing/server';
import { textsOf } from '../../../testing/texts-of';
import { Job } from '../../areas/projects/job';
import { ProjectTS } from '../../areas/projects/project-ts';
import { Quote } from '../../areas/projects/quote';
import { SalesProject } from '../../areas/sales/sales-project';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ContactInfoComponent } from './contact-info.component';
import { ContactInfoService } from './contact-info.service';

const create = vi.fn(async (_options: { componentProps: object }) => ({
  present: async () => {},
  onDidDismiss: async () => {},
}));

/** The texts of the window that opens. */
async function contactsOf(project: ProjectTS | SalesProject, mobileAPIVersion = '6.0'): Promise<string[]> {
  TestBed.configureTestingModule({
    providers: [withServer(), UserService, { provide: PopoverController, useValue: { create } }],
  });
  await TestBed.inject(UserService).update({ mobileAPIVersion });
  await TestBed.inject(ContactInfoService).open(new Event('click'), project);
  const fixture = TestBed.createComponent(ContactInfoComponent);
  for (const [name, value] of Object.entries(create.mock.lastCall![0].componentProps))
    fixture.componentRef.setInput(name, value);
  await fixture.componentInstance.ngOnInit();
  fixture.detectChanges();
  return textsOf(fixture.nativeElement);
}

const MANAGERS = {
  ProjectManagerName: 'Grace',
  ProjectManagerPhone: '1',
  SalespersonName: 'Tom',
  SalespersonMobile: '2',
};

it.each<[string, ProjectTS | SalesProject, string[]]>([
  ['a job has a project manager', fromServer(Job, MANAGERS), ['Job contacts', 'Project manager', 'Grace', 'Work']],
  [
    'a quote has a salesperson',
    fromServer(Quote, { ...MANAGERS, IsQuote: true, PrimaryContact: 'Ann' }),
    ['Quote contacts', 'Quote contact', 'Ann', 'No details added', 'Salesperson', 'Tom', 'Mobile'],
  ],
  [
    'a job in Sales has a salesperson, too',
    fromServer(SalesProject, { Salesperson: { Name: 'Tom' }, SiteContactEmail: 'site@example.com' }),
    ['Job contacts', 'Site contact', 'No name added', 'Email', 'Salesperson', 'Tom', 'No details added'],
  ],
  ['a job without contacts says so', fromServer(Job, {}), ['Job contacts', 'No contact has been found.']],
])('%s', async (_, project, texts) => expect(await contactsOf(project)).toEqual([...texts, 'All contacts']));

it('does not offer "All contacts" before API 6.0', async () => {
  expect(await contactsOf(fromServer(Job, MANAGERS), '5.9')).not.toContain('All contacts');
});
