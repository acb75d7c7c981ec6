import { need, ok, type Routes } from '../call.ts';

const TESTS_A_PAGE = 5;

export const assetRoutes: Routes = {
  'GET assetHistory/:id': ({ tenant, params, query }) => {
    need(query, 'offset', 'module');
    const tests = tenant.state.assetTests.filter(({ AssetID }) => AssetID === Number(params['id']));
    const first = Number(query['offset']) - 1;
    return ok(tests.slice(first, first + TESTS_A_PAGE));
  },
};
