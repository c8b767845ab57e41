namespace Vantrel.Core;

// How vehicles are shaded.
public sealed partial class GameSettingGraphicXmlComponent
{
    private void AddShaders(SettingRows rows)
    {
        rows.AddOption("VehicleShader", "VehicleShader", () => ref Picture.vehicleShader, ShowVehicleAnew, [EVehicleShader.UnLit, EVehicleShader.SimpleLit, EVehicleShader.Lit]);
        rows.AddText("VehicleShaderCamoText", "VehicleShaderHint");
    }

    /// <summary>Vehicles get their materials when they are put together.</summary>
    private static void ShowVehicleAnew()
    {
        if (GarageManager.Instance.inGarage.Get())
            GarageManager.Instance.ReloadVehicle();
    }
}
