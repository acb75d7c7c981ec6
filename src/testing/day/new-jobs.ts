import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import type { ServerRecord, State } from '../../../dev/tenant/sample/sample';
import { Customer } from '../../app/areas/customers/customer';
import { Site } from '../../app/areas/customers/site';
import { CostCenter } from '../../app/areas/sales/cost-center';
import { ProjectSection } from '../../app/areas/sales/project-section';
import { ProjectsService } from '../../app/areas/sales/project.service';
import { SalesProject } from '../../app/areas/sales/sales-project';
import { fromServer } from '../../app/base/store/from-server';
import { NewJobSender } from '../../app/pages/service/job-creation/new-job-sender.service';
import { Deeds, TODAY, deed, unlessLoggedOut } from './deeds';

const SITES: Record<number, number> = { 201: 501, 202: 502 };
const PLUMBING = 101;

interface Entered {
  name: string;
  customer: number;
  notes: string;
  options: string[];
}

/** New jobs that the server creates while the technician waits. Before another try, he changes what he has entered. */
export class NewJobs implements Deeds {
  private count = 0;
  /** The job that isn't created yet, as its page keeps it. */
  private form?: { project: SalesProject; entered: Entered };
  private readonly made: Entered[] = [];
  /** The service that is creating the job, as long as the technician can only wait for it. */
  private busy?: NewJobSender;

  readonly all = {
    'create job': deed(
      [fc.constantFrom(201, 202), fc.nat(1), fc.nat(2)],
      async (customer: number, orderNo: number, options: number) => {
        const sender = TestBed.inject(NewJobSender);
        if (this.busy === sender) return;
        this.busy = sender;
        void this.correct(customer, `PO-${orderNo}`, options)
          .then(() => this.create(sender))
          .catch(() => undefined)
          .finally(() => this.busy === sender && (this.busy = undefined));
      },
    ),
  };

  private async correct(customer: number, orderNo: string, options: number): Promise<void> {
    if (!(await this.findStored())) this.enter(customer, orderNo, options);
  }

  /**
   * Whether the phone has stored the job, because the server has taken it. The page then goes on with the stored job
   * and lets nobody change it.
   */
  private async findStored(): Promise<boolean> {
    const stored = this.form && (await TestBed.inject(ProjectsService).getById(this.form.project.id));
    if (stored) this.form!.project = stored;
    return !!stored;
  }

  private enter(customer: number, orderNo: string, options: number): void {
    this.form ??= {
      project: Object.assign(new SalesProject(), { moduleName: 'SE', dueDate: TODAY }),
      entered: { name: `New job ${++this.count}`, customer, notes: '', options: [] },
    };
    const { project, entered } = this.form;
    Object.assign(entered, { customer, notes: `Notes ${++this.count}` });
    while (entered.options.length > options) entered.options.shift();
    while (entered.options.length <= options) entered.options.push(`Option ${++this.count}`);
    const known = project.getProjectCostCenters();
    const costCenters = entered.options.map(
      name =>
        known.find(one => one.name === name) ??
        Object.assign(fromServer(CostCenter, { SetupCostCenterId: PLUMBING, Name: name }), { isSelected: true }),
    );
    Object.assign(project, {
      requestNo: entered.name,
      notes: entered.notes,
      orderNo,
      customerDetails: fromServer(Customer, { Id: customer }),
      siteDetails: fromServer(Site, { Id: SITES[customer] }),
      sections: [Object.assign(project.sections[0] ?? new ProjectSection(), { costCenters })],
    });
  }

  private async create(sender: NewJobSender): Promise<boolean> {
    const form = this.form!;
    // The page sends a copy. If the app ends meanwhile, the page begins again with the form as it was before.
    const project = new SalesProject(JSON.parse(JSON.stringify(form.project)));
    const created = await unlessLoggedOut(sender.create(project));
    // The app has ended and started again meanwhile, so nobody gets this answer.
    if (TestBed.inject(NewJobSender) !== sender) return true;
    if (!created) form.project = project;
    else {
      this.made.push(form.entered);
      this.form = undefined;
    }
    return !!created;
  }

  /** Tries again until the job is created. */
  async end(): Promise<void> {
    for (let tries = 0; this.form && tries < 5; tries++) {
      await this.findStored();
      await this.create(TestBed.inject(NewJobSender));
    }
    expect(this.form).toBeUndefined();
  }

  async check({ jobs }: State): Promise<void> {
    for (const { name, customer, notes, options } of this.made) {
      // Leaves out a job that an earlier try has created for the other customer. The technician was told its number.
      const own = jobs.filter(({ RequestNo, CustomerID }) => RequestNo === name && CustomerID === customer);
      const held = own.map(({ JobNotes, Sections }) => ({
        notes: JobNotes,
        options: Object.values<ServerRecord>(Sections)
          .flatMap(({ Departments }) => Object.values<ServerRecord>(Departments))
          .map(({ DepartmentName }) => DepartmentName)
          .sort(),
      }));
      expect(held).toEqual([{ notes, options: [...options].sort() }]);
    }
  }
}
