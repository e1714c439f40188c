export function startAppSettingDataSvc(): void {}
