/*
 * Supplies two groups of audits, one answered before the work and one after it, both tied to the
 * drainage cost centre. The nested content is written out as data, and a helper expands the short
 * form of each question into a full record. The first company owns both groups, and completed
 * audits start as an empty list with every call.
 */
import type { ServerRecord } from '../records.ts';
import type { Settings } from '../settings.ts';
import { companyIds, COST_CENTRES } from './company.ts';

const SAFETY = 2;
const QUALITY = 3;

const ONCE_A_JOB = 1;
const ONCE_A_COST_CENTRE = 2;

/** How a question is answered. */
const IN_WORDS = 0;
/**
 * Questions answered by choice need options, while one answered in words gets an empty list.
 */
const BY_ONE = 1;
const BY_SEVERAL = 2;

/** Where an answer leads: the audit has passed or failed. Without one of these, the next question follows. */
const PASSED = 2;
/**
 * An option that names neither of these gets 0 from the helper.
 */
const FAILED = 3;

/** What must be checked before and after digging. Each group holds audits, an audit holds questions and folders of them. */
export function sampleAudits(settings: Settings) {
  // With several companies this is 1, otherwise 0.
  const [CompanyId] = companyIds(settings);
  // Answering No to question 8112 passes the audit at once, so the folder on work below ground and
  // the last question are skipped. The helper makes every question mandatory; 8116 turns that off
  // by setting Mandatory after the spread, and would stay mandatory if the order were reversed.
  return {
    audits: [
      {
        Id: 8100,
        CompanyId,
        Title: 'Job safety analysis',
        AuditType: SAFETY,
        Content: [
          {
            Id: 8110,
            Title: 'Trenches and pits',
            Description: 'Everybody answers this before the first cut.',
            Before: 1,
            After: 0,
            JobRequirement: ONCE_A_JOB,
            EmployeeRequirement: 0,
            Departments: [COST_CENTRES.drainage.Id],
            Content: [
              question(8111, 'Are power, gas and water lines marked?', BY_ONE, [
                ['Yes'],
                ['No', FAILED, 'Do not dig. Call the office.'],
              ]),
              question(8112, 'Will anybody work below ground?', BY_ONE, [['Yes'], ['No', PASSED]]),
              {
                Id: 8113,
                Title: 'Work below ground',
                Description: '',
                Mandatory: 1,
                Content: [
                  question(8114, 'How is the trench secured?', BY_SEVERAL, [
                    ['Shoring'],
                    ['Sloped sides'],
                    ['Barriers'],
                  ]),
                  question(8115, 'Is there a safe way out?', BY_ONE, [
                    ['Yes'],
                    ['No', FAILED, 'Nobody goes down without a ladder.'],
                  ]),
                ],
              },
              { ...question(8116, 'What else could hurt somebody here?', IN_WORDS, []), Mandatory: 0 },
            ],
          },
        ],
      },
      {
        Id: 8200,
        CompanyId,
        Title: 'Quality assurance',
        AuditType: QUALITY,
        Content: [
          {
            Id: 8210,
            Title: 'Drain handover',
            Description: '',
            Before: 0,
            After: 1,
            JobRequirement: ONCE_A_COST_CENTRE,
            EmployeeRequirement: 1,
            Departments: [COST_CENTRES.drainage.Id],
            Content: [
              question(8211, 'Does the line run free?', BY_ONE, [
                ['Yes'],
                ['No', FAILED, 'Flush it once more before you leave.'],
              ]),
            ],
          },
        ],
      },
    ] as ServerRecord[],

    /** The audits that technicians have completed, as they were sent. */
    auditCompletions: [] as ServerRecord[],
  };
}

/**
 * Options are short tuples whose order on screen is their order in the list. ['Yes'] as the first
 * becomes Order 0 with ProceedAction 0 and no message; ['No', FAILED, 'Do not dig. Call the
 * office.'] as the second becomes Order 1 with ProceedAction 3 and that message.
 */
function question(
  Id: number,
  Title: string,
  ResponseType: number,
  options: [value: string, leadsTo?: number, message?: string][],
): ServerRecord {
  // Other is set only where several answers may be given.
  return {
    Id,
    Title,
    Description: '',
    ResponseType,
    Mandatory: 1,
    Other: ResponseType === BY_SEVERAL ? 1 : 0,
    Options: options.map(([Value, ProceedAction = 0, Message = ''], Order) => ({
      Order,
      Value,
      Message,
      Message2: '',
      ProceedAction,
      GoTo: 0,
    })),
  };
}
