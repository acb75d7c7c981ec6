import { NgModule } from '@angular/core';
import { CanMatchFn, RouterModule, Routes } from '@angular/router';
import { openedInApp } from './base/basics/opened-in-app.guard';
import { ServiceTabsPageModule } from './pages/service/service-tabs/service-tabs.module';
import { TimesheetTabsPageModule } from './pages/timesheet/timesheet-tabs/timesheet-tabs.module';
import { loggedIn } from './shell/session/logged-in.guard';
import './start-icons';

/** Matches only addresses that begin with this path, so that no other address loads the module behind it. */
const under =
  (path: string): CanMatchFn =>
  (_, [first]) =>
    first?.path === path;

const routes: Routes = [
  // The pages with tabs come first, because each of them answers every address that begins with its own path.
  { path: '', canMatch: [under('timesheet-tabs')], loadChildren: () => TimesheetTabsPageModule },
  { path: '', canMatch: [under('service-tabs')], loadChildren: () => ServiceTabsPageModule },
  {
    path: '',
    canMatch: [under('tabs')],
    loadChildren: () => import('./pages/sales/tabs/tabs.module').then(m => m.TabsPageModule),
  },
  {
    path: '',
    canMatch: [under('estimates-pricebook-tabs')],
    loadChildren: () =>
      import('./pages/pricebook/estimates-pricebook-tabs/estimates-pricebook-tabs.module').then(
        m => m.EstimatesPricebookTabsPageModule,
      ),
  },
  {
    path: '',
    canMatch: [under('cost-centre-tabs')],
    loadChildren: () =>
      import('./pages/sales/cost-centre-tabs/cost-centre-tabs.module').then(m => m.CostCentreItemTabsPageModule),
  },

  // shell
  {
    path: 'default-module-selection',
    loadChildren: () =>
      import('./pages/shell/default-module-selection/default-module-selection.module').then(
        m => m.DefaultModuleSelectionPageModule,
      ),
  },
  {
    path: 'Settings',
    loadChildren: () => import('./pages/shell/settings/settings.module').then(m => m.SettingsPageModule),
  },
  {
    path: 'notifications-list-page',
    loadChildren: () =>
      import('./pages/shell/notifications-list/notifications-list.module').then(m => m.NotificationsListPageModule),
  },

  // login
  { path: 'domain', loadChildren: () => import('./pages/login/domain/domain.module').then(m => m.DomainPageModule) },
  { path: 'login', loadChildren: () => import('./pages/login/login/login.module').then(m => m.LoginPageModule) },
  {
    path: 'change-domain',
    loadChildren: () => import('./pages/login/change-domain/change-domain.module').then(m => m.ChangeDomainPageModule),
  },
  {
    path: 'reset-password',
    loadChildren: () =>
      import('./pages/login/reset-password/reset-password.module').then(m => m.ResetPasswordPageModule),
  },

  // timesheet
  {
    path: 'recorded-times',
    loadChildren: () =>
      import('./pages/timesheet/recorded-times/recorded-times.module').then(m => m.RecordedTimesPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'time-splitcostcentres',
    loadChildren: () =>
      import('./pages/timesheet/time-splitcostcentres/time-splitcostcentres.module').then(
        m => m.TimeSplitcostcentresPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'timeselection',
    loadChildren: () =>
      import('./pages/timesheet/timeselection/timeselection.module').then(m => m.TimeselectionPageModule),
  },
  {
    path: 'agenda-ts',
    loadChildren: () => import('./pages/timesheet/agenda-ts/agenda-ts.module').then(m => m.AgendaTsPageModule),
  },
  {
    path: 'project-search',
    loadChildren: () =>
      import('./pages/timesheet/project-search/project-search.module').then(m => m.ProjectSearchPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'project-search/:datetime',
    loadChildren: () =>
      import('./pages/timesheet/project-search/project-search.module').then(m => m.ProjectSearchPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'project-times',
    loadChildren: () =>
      import('./pages/timesheet/project-times/project-times.module').then(m => m.ProjectTimesPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'project-times/:projectId',
    loadChildren: () =>
      import('./pages/timesheet/project-times/project-times.module').then(m => m.ProjectTimesPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'schedule-block',
    loadChildren: () =>
      import('./pages/timesheet/schedule-block/schedule-block.module').then(m => m.ScheduleBlockPageModule),
    canActivate: [openedInApp],
  },
  { path: 'times', loadChildren: () => import('./pages/timesheet/times/times.module').then(m => m.TimesPageModule) },
  {
    path: 'times-conflicts',
    loadChildren: () =>
      import('./pages/timesheet/times-conflicts/times-conflicts.module').then(m => m.TimesConflictsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'clock-off-warning',
    loadChildren: () =>
      import('./pages/timesheet/clock-off-warning/clock-off-warning.module').then(m => m.ClockOffWarningPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'times-for-others',
    loadChildren: () =>
      import('./pages/timesheet/times-for-others/times-for-others.module').then(m => m.TimesForOthersPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'times-for-others/:card',
    loadChildren: () =>
      import('./pages/timesheet/times-for-others/times-for-others.module').then(m => m.TimesForOthersPageModule),
    canActivate: [openedInApp],
  },

  // service
  {
    path: 'service-agenda',
    loadChildren: () =>
      import('./pages/service/service-agenda/service-agenda.module').then(m => m.ServiceAgendaPageModule),
  },
  {
    path: 'service-job-overview',
    loadChildren: () =>
      import('./pages/service/service-job-overview/service-job-overview.module').then(
        m => m.ServiceJobOverviewPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'service-job-overview/:costcenter',
    loadChildren: () =>
      import('./pages/service/service-job-overview/service-job-overview.module').then(
        m => m.ServiceJobOverviewPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'other-technicians',
    loadChildren: () =>
      import('./pages/service/other-technicians/other-technicians.module').then(m => m.OtherTechniciansPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'job-creation',
    loadChildren: () => import('./pages/service/job-creation/job-creation.module').then(m => m.JobCreationPageModule),
  },
  {
    path: 'service-job-cards/:costcenter',
    loadChildren: () =>
      import('./pages/service/service-job-cards/service-job-cards.module').then(m => m.ServiceJobCardsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'service-job-cards-review',
    loadChildren: () =>
      import('./pages/service/service-job-cards-review/service-job-cards-review.module').then(
        m => m.ServiceJobCardsReviewPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'service-quote-cards/:costcenter',
    loadChildren: () =>
      import('./pages/service/service-quote-cards/service-quote-cards.module').then(m => m.ServiceQuoteCardsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'service-quote-overview',
    loadChildren: () =>
      import('./pages/service/service-quote-overview/service-quote-overview.module').then(
        m => m.ServiceQuoteOverviewPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'service-quote-overview/:costcenter',
    loadChildren: () =>
      import('./pages/service/service-quote-overview/service-quote-overview.module').then(
        m => m.ServiceQuoteOverviewPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'service-quote-card-review',
    loadChildren: () =>
      import('./pages/service/service-quote-card-review/service-quote-card-review.module').then(
        m => m.ServiceQuoteCardReviewPageModule,
      ),
    canActivate: [openedInApp],
  },

  // billing
  {
    path: 'billing',
    loadChildren: () => import('./pages/billing/billing/billing.module').then(m => m.BillingPageModule),
    canActivate: [openedInApp, loggedIn],
  },
  {
    path: 'billing-job',
    loadChildren: () => import('./pages/billing/billing-job/billing-job.module').then(m => m.BillingJobPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'invoice',
    loadChildren: () => import('./pages/billing/invoice/invoice.module').then(m => m.InvoicePageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'invoice-payment',
    loadChildren: () =>
      import('./pages/billing/invoice-payment/invoice-payment.module').then(m => m.InvoicePaymentPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'service-billing-overview',
    loadChildren: () =>
      import('./pages/billing/service-billing-overview/service-billing-overview.module').then(
        m => m.ServiceBillingOverviewPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'billing-for-invoicing',
    loadChildren: () =>
      import('./pages/billing/billing-for-invoicing/billing-for-invoicing.module').then(
        m => m.BillingForInvoicingPageModule,
      ),
    canActivate: [openedInApp],
  },

  // sales
  { path: 'agenda', loadChildren: () => import('./pages/sales/agenda/agenda.module').then(m => m.AgendaPageModule) },
  {
    path: 'project',
    canActivate: [openedInApp],
    loadChildren: () => import('./pages/sales/project/project.module').then(m => m.ProjectPageModule),
  },
  { path: 'drafts', loadChildren: () => import('./pages/sales/drafts/drafts.module').then(m => m.DraftsPageModule) },
  {
    path: 'estimate',
    canActivate: [openedInApp],
    loadChildren: () => import('./pages/sales/estimate/estimate.module').then(m => m.EstimatePageModule),
  },
  {
    path: 'job-quote',
    canActivate: [openedInApp],
    loadChildren: () => import('./pages/sales/job-quote/job-quote.module').then(m => m.JobQuotePageModule),
  },
  {
    path: 'presentation',
    canActivate: [openedInApp],
    loadChildren: () => import('./pages/sales/presentation/presentation.module').then(m => m.PresentationPageModule),
  },

  // pricebook
  {
    path: 'tax-edit',
    loadChildren: () => import('./pages/pricebook/tax-edit/tax-edit.module').then(m => m.TaxEditPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'tax-selection',
    loadChildren: () =>
      import('./pages/pricebook/tax-selection/tax-selection.module').then(m => m.TaxSelectionPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'item-details',
    loadChildren: () => import('./pages/pricebook/item-details/item-details.module').then(m => m.ItemDetailsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'labour',
    loadChildren: () => import('./pages/pricebook/labour/labour.module').then(m => m.LabourPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'labour-details',
    loadChildren: () =>
      import('./pages/pricebook/labour-details/labour-details.module').then(m => m.LabourDetailsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'one-off-item',
    loadChildren: () => import('./pages/pricebook/one-off-item/one-off-item.module').then(m => m.OneOffItemPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'parts',
    loadChildren: () => import('./pages/pricebook/parts/parts.module').then(m => m.PartsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'price-book',
    loadChildren: () => import('./pages/pricebook/price-book/price-book.module').then(m => m.PriceBookPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'catalogue-items',
    loadChildren: () =>
      import('./pages/pricebook/catalogue-items/catalogue-items.module').then(m => m.CatalogItemsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'materials-item-details',
    loadChildren: () =>
      import('./pages/pricebook/materials-item-details/materials-item-details.module').then(
        m => m.MaterialsItemDetailsPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'catalog-list',
    loadChildren: () => import('./pages/pricebook/catalog-list/catalog-list.module').then(m => m.CatalogListPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'materials-tax-edit',
    loadChildren: () =>
      import('./pages/pricebook/materials-tax-edit/materials-tax-edit.module').then(m => m.MaterialsTaxEditPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'materials-tax-selection',
    loadChildren: () =>
      import('./pages/pricebook/materials-tax-selection/materials-tax-selection.module').then(
        m => m.MaterialsTaxSelectionPageModule,
      ),
    canActivate: [openedInApp],
  },

  // assets
  {
    path: 'assets-list',
    loadChildren: () => import('./pages/assets/assets-list/assets-list.module').then(m => m.AssetsListModule),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-details',
    loadChildren: () => import('./pages/assets/asset-details/asset-details.module').then(m => m.AssetDetailsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-test',
    loadChildren: () => import('./pages/assets/asset-test/asset-test.module').then(m => m.AssetTestPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-new',
    loadChildren: () => import('./pages/assets/asset-new/asset-new.module').then(m => m.AssetNewPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-history',
    loadChildren: () => import('./pages/assets/asset-history/asset-history.module').then(m => m.AssetHistoryPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-history-details',
    loadChildren: () =>
      import('./pages/assets/asset-history-details/asset-history-details.module').then(
        m => m.AssetHistoryDetailsPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-pass-all-required',
    loadChildren: () =>
      import('./pages/assets/asset-pass-all-required/asset-pass-all-required.module').then(
        m => m.AssetPassAllRequiredPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'assets-list-v2',
    loadChildren: () => import('./pages/assets/assets-list-v2/assets-list-v2.module').then(m => m.AssetsListModule),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-test-v2',
    loadChildren: () => import('./pages/assets/asset-test-v2/asset-test-v2.module').then(m => m.AssetTestPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-new-v2',
    loadChildren: () => import('./pages/assets/asset-new-v2/asset-new-v2.module').then(m => m.AssetNewPageModule),
    canActivate: [openedInApp, loggedIn],
  },
  {
    path: 'asset-details-v2',
    loadChildren: () =>
      import('./pages/assets/asset-details-v2/asset-details-v2.module').then(m => m.AssetDetailsPageModule),
    canActivate: [openedInApp, loggedIn],
  },
  {
    path: 'asset-options',
    loadChildren: () => import('./pages/assets/asset-options/asset-options.module').then(m => m.AssetOptionsPageModule),
  },
  {
    path: 'asset-pass-all-required-v2',
    loadChildren: () =>
      import('./pages/assets/asset-pass-all-required-v2/asset-pass-all-required-v2.module').then(
        m => m.AssetPassAllRequiredPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-history-v2',
    loadChildren: () =>
      import('./pages/assets/asset-history-v2/asset-history-v2.module').then(m => m.AssetHistoryPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'asset-history-details-v2',
    loadChildren: () =>
      import('./pages/assets/asset-history-details-v2/asset-history-details-v2.module').then(
        m => m.AssetHistoryDetailsPageModule,
      ),
    canActivate: [openedInApp],
  },

  // stock
  {
    path: 'stock',
    loadChildren: () => import('./pages/stock/stock/stock.module').then(m => m.StockPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'purchase-orders',
    loadChildren: () =>
      import('./pages/stock/purchase-orders/purchase-orders.module').then(m => m.PurchaseOrdersPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'po-notes',
    loadChildren: () => import('./pages/stock/po-notes/po-notes.module').then(m => m.PoNotesPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'supplier-list',
    loadChildren: () => import('./pages/stock/supplier-list/supplier-list.module').then(m => m.SupplierListPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'online-parts',
    loadChildren: () => import('./pages/stock/online-parts/online-parts.module').then(m => m.OnlinePartsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'stock-po-list',
    loadChildren: () => import('./pages/stock/stock-po-list/stock-po-list.module').then(m => m.StockPoListPageModule),
    canActivate: [loggedIn],
  },
  {
    path: 'stock-po',
    loadChildren: () => import('./pages/stock/stock-po/stock-po.module').then(m => m.StockPoPageModule),
    canActivate: [loggedIn, openedInApp],
  },
  {
    path: 'online-suppliers-list',
    loadChildren: () =>
      import('./pages/stock/online-suppliers-list/online-suppliers-list.module').then(
        m => m.OnlineSuppliersListPageModule,
      ),
    canActivate: [loggedIn, openedInApp],
  },
  {
    path: 'stock-item-list',
    loadChildren: () =>
      import('./pages/stock/stock-item-list/stock-item-list.module').then(m => m.StockItemListPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'stock-item-details',
    loadChildren: () =>
      import('./pages/stock/stock-item-details/stock-item-details.module').then(m => m.StockItemDetailsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'online-labour',
    loadChildren: () => import('./pages/stock/online-labour/online-labour.module').then(m => m.OnlineLabourPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'online-labour-details',
    loadChildren: () =>
      import('./pages/stock/online-labour-details/online-labour-details.module').then(
        m => m.OnlineLabourDetailsPageModule,
      ),
    canActivate: [openedInApp],
  },
  {
    path: 'receipt-purchase-order',
    loadChildren: () =>
      import('./pages/stock/receipt-purchase-order/receipt-purchase-order.module').then(
        m => m.ReceiptPurchaseOrderPageModule,
      ),
    canActivate: [openedInApp],
  },

  // audits
  {
    path: 'audits',
    loadChildren: () => import('./pages/audits/audits/audits.module').then(m => m.AuditsPageModule),
    canActivate: [openedInApp, loggedIn],
  },
  {
    path: 'audit',
    loadChildren: () => import('./pages/audits/audit/audit.module').then(m => m.AuditPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'audit-group',
    loadChildren: () => import('./pages/audits/audit-group/audit-group.module').then(m => m.AuditGroupPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'audits-technicians',
    loadChildren: () =>
      import('./pages/audits/audits-technicians/audits-technicians.module').then(m => m.AuditsTechniciansPageModule),
    canActivate: [openedInApp],
  },

  // customers
  {
    path: 'ContactPage',
    loadChildren: () => import('./pages/customers/contact/contact.module').then(m => m.ContactPageModule),
  },
  {
    path: 'new-customer',
    loadChildren: () => import('./pages/customers/new-customer/new-customer.module').then(m => m.NewCustomerPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'new-site',
    loadChildren: () => import('./pages/customers/new-site/new-site.module').then(m => m.NewSitePageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'customers',
    loadChildren: () => import('./pages/customers/customers/customers.module').then(m => m.CustomersPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'customer',
    loadChildren: () => import('./pages/customers/customer/customer.module').then(m => m.CustomerPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'customer-contacts',
    loadChildren: () =>
      import('./pages/customers/customer-contacts/customer-contacts.module').then(m => m.CustomerContactsPageModule),
  },
  {
    path: 'localised-address',
    loadChildren: () =>
      import('./pages/customers/localised-address/localised-address.module').then(m => m.LocalisedAddressPageModule),
  },
  {
    path: 'site-history',
    loadChildren: () => import('./pages/customers/site-history/site-history.module').then(m => m.SiteHistoryPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'location',
    loadChildren: () => import('./pages/customers/location/location.module').then(m => m.LocationOverviewModule),
    canActivate: [openedInApp],
  },
  {
    path: 'sites',
    loadChildren: () => import('./pages/customers/sites/sites.module').then(m => m.SitesPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'site',
    loadChildren: () => import('./pages/customers/site/site.module').then(m => m.SitePageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'contracts',
    loadChildren: () => import('./pages/customers/contracts/contracts.module').then(m => m.ContractsPageModule),
    canActivate: [loggedIn],
  },

  // attachments
  {
    path: 'attachments-list',
    loadChildren: () =>
      import('./pages/attachments/attachments-list/attachments-list.module').then(m => m.AttachmentsListPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'attachments',
    loadChildren: () => import('./pages/attachments/attachments/attachments.module').then(m => m.AttachmentsPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'view-image',
    loadChildren: () => import('./pages/attachments/view-image/view-image.module').then(m => m.ViewImagePageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'common-attachments',
    loadChildren: () =>
      import('./pages/attachments/common-attachments/common-attachments.module').then(
        m => m.CommonAttachmentsPageModule,
      ),
    canActivate: [openedInApp],
  },

  // notes and e-mails
  {
    path: 'email',
    loadChildren: () => import('./pages/notes/email/email.module').then(m => m.EmailPageModule),
    canActivate: [openedInApp, loggedIn],
  },
  {
    path: 'notes-multiple',
    loadChildren: () =>
      import('./pages/notes/notes-multiple/notes-multiple.module').then(m => m.NotesMultiplePageModule),
    canActivate: [openedInApp],
  },

  // tasks
  {
    path: 'task-create',
    loadChildren: () => import('./pages/tasks/task-create/task-create.module').then(m => m.TaskCreateModule),
    canActivate: [openedInApp],
  },
  {
    path: 'task-list',
    loadChildren: () => import('./pages/tasks/task-list/task-list.module').then(m => m.TaskListPageModule),
    canActivate: [openedInApp],
  },
  {
    path: 'task-details',
    loadChildren: () => import('./pages/tasks/task-details/task-details.module').then(m => m.TaskDetailsPageModule),
    canActivate: [openedInApp],
  },
];

@NgModule({ imports: [RouterModule.forChild(routes)], exports: [RouterModule] })
export class AppRoutingModule {}
