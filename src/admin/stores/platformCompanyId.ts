/**
 * The company of whoever runs the platform, unless the setting VITE_MAIN_TENANT_ID names another one. New businesses are
 * named after the moment at which they are registered: none ever gets this id.
 */
export const usualPlatformCompanyId = "tenant-0000000000001";
