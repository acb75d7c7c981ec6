import { SalesProject } from './sales-project';

export interface ProjectContact {
  name: string;
  mobile: string;
  phone: string;
  email: string;
}

export const getSiteContactDetails = (project: SalesProject): ProjectContact => ({
  name: project.siteContact,
  mobile: project.siteContactMobile,
  phone: project.siteContactPhone,
  email: project.siteContactEmail,
});

export const getCustomerContactDetails = ({ customerDetails: customer }: SalesProject): ProjectContact => ({
  name: customer?.getFullName() ?? '',
  mobile: (customer?.isCompany ? customer.altPhone : customer?.mobile) ?? '',
  phone: customer?.phone ?? '',
  email: customer?.email ?? '',
});

export const getPrimaryContactDetails = (project: SalesProject): ProjectContact => ({
  name: project.primaryContact,
  mobile: project.primaryContactMobile,
  phone: project.primaryContactPhone,
  email: project.primaryContactEmail,
});

export const getSalesPersonContactDetails = (project: SalesProject): ProjectContact => ({
  name: project.salesPersonName,
  mobile: project.salesPersonMobile,
  phone: project.salesPersonPhone,
  email: project.salesPersonEmail,
});
