import { done, need, ok, Refusal, type Routes } from '../call.ts';
import { list } from '../list.ts';

const ACTIVITIES = ['create_site', 'create_customer', 'create_job', 'create_quote', 'create_asset'];

export const companyRoutes: Routes = {
  'GET currentUser': ({ tenant, user }) => ok({ ...user, MobileAPIVersion: tenant.state.settings.mobileAPIVersion }),

  'GET config': ({ tenant }) => ok(tenant.state.config),

  'GET setup/securitygroup': call => list(call, call.tenant.state.securityGroups, 'SharedDefaults'),

  'GET setup/securitygroup/:id': ({ tenant, params }) =>
    ok(tenant.state.securityGroups.filter(({ Id }) => Id === Number(params['id']))),

  'GET timesheetConfig': call => list(call, call.tenant.state.timesheetConfig, 'SharedDefaults'),

  'PATCH employees/:id': ({ tenant, user, params, body }) => {
    if (Number(params['id']) !== user['Id']) throw new Refusal(403, 'Only your own profile can be changed.');
    const language = body['UserProfile']?.PreferredLanguage;
    if (!Object.hasOwn(tenant.state.config.Languages, language)) throw new Refusal(422, 'This language is unknown.');
    user['PreferredLanguage'] = language;
    return done;
  },

  'POST registerDevice': ({ tenant, body }) => {
    need(body, 'EmployeeID', 'Token');
    const { devices } = tenant.state;
    if (!devices.some(({ Token }) => Token === body['Token'])) devices.push(body);
    return done;
  },

  'PATCH registerDevice/multiple': ({ tenant, body }) => {
    need(body, 'EmployeeID', 'OldToken', 'NewToken');
    const { EmployeeID, OldToken, NewToken } = body;
    tenant.state.devices = tenant.state.devices
      .filter(({ Token }) => Token !== OldToken && Token !== NewToken)
      .concat({ EmployeeID, Token: NewToken });
    return done;
  },

  'POST mobileActivityLogs': ({ tenant, body }) => {
    need(body, 'action', 'module');
    if (!ACTIVITIES.includes(body['action'])) throw new Refusal(422, 'This action is unknown.');
    tenant.state.activityLogs.push(body);
    return done;
  },

  'POST contactSupport': ({ tenant, body }) => {
    need(body, 'Subject', 'Email', 'BuildURL', 'DeviceInfo');
    tenant.state.supportRequests.push(body);
    return ok({ success: true, message: '' });
  },

  'GET notifications': ({ tenant, user, query }) => {
    need(query, 'employeeID');
    return ok(Number(query['employeeID']) === user['Id'] ? tenant.state.notifications : []);
  },
};
