using Avalonia.Controls;

namespace Vantrel.Core;

// How vehicles are shaded, and shaders made ready before they are needed.
public sealed partial class GameSettingGraphicXmlComponent
{
    private const float NoticeMilliseconds = 2000;

    private void AddShaders(SettingRows rows)
    {
        rows.AddOption("VehicleShader", "VehicleShader", () => ref Picture.vehicleShader, ShowVehicleAnew, [EVehicleShader.UnLit, EVehicleShader.SimpleLit, EVehicleShader.Lit]);
        rows.AddText("VehicleShaderCamoText", "VehicleShaderHint");
        rows.AddButton("CompileShader", "CompileShader", "PrepareShaders", () => CompileShaders().Forget("Preparing shaders"));
    }

    private async Task CompileShaders()
    {
        // The player may leave by the back key meanwhile; the work goes on then.
        (Control overlay, TextBlock text) = (View.CompileOverlay, View.CompileOverlayText);
        ShowProgress("");
        overlay.IsVisible = true;
        try
        {
            await AssetBundleManager.Instance.CompileShaderVariants(ShowProgress);
            GameDialog.ShowToast(LocalizationManager.Get("ShadersPrepared"), NoticeMilliseconds);
        }
        finally
        {
            overlay.IsVisible = false;
        }

        void ShowProgress(string shader) => text.Text = string.Format(LocalizationManager.Get("CompileShaderProgress"), shader);
    }

    /// <summary>Vehicles get their materials when they are put together.</summary>
    private static void ShowVehicleAnew()
    {
        if (GarageManager.Instance.inGarage.Get())
            GarageManager.Instance.ReloadVehicle();
    }
}
