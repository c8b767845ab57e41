namespace Vantrel.Core;

/// <summary>The page that the garage opens: the language, and what waits in the garage.</summary>
public sealed class GameSettingGarageXmlComponent : GameSettingXmlComponent
{
    protected override void AddRows(SettingRows rows)
    {
        MiscSetting setting = CommonDataManager.Instance.GetMiscSetting();
        rows.AddSection("General");
        rows.AddOption("Language", setting.langOption, value =>
        {
            setting.langOption = value;
            LocalizationManager.ChangeLanguage(setting.GetLang());
        });
        rows.AddSection("map_garage");
        rows.AddOption("GarageDefaultVehicle", setting.garageDefaultVehicleType, value => setting.garageDefaultVehicleType = value);
    }
}
