namespace Vantrel.Core;

/// <summary>What waits in the garage.</summary>
public sealed class GameSettingGarageXmlComponent : GameSettingXmlComponent
{
    protected override void AddRows(SettingRows rows)
    {
        MiscSetting setting = CommonDataManager.Instance.GetMiscSetting();
        rows.AddSection("map_garage");
        rows.AddOption("GarageDefaultVehicle", setting.garageDefaultVehicleType, value => setting.garageDefaultVehicleType = value);
    }
}
