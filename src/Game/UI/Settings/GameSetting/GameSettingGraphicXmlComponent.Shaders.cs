/*
 * Adds the rows for the vehicle shader and the button that prepares shaders in advance. The choice
 * is held in two fields of Picture: the kind of shader and, for a custom one, its guid. Each
 * change ends in ReloadMaterials, which clears cached data and rebuilds the garage vehicle. The
 * rows show the shader that can take effect, which may differ from the stored choice.
 */
using Avalonia.Controls;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

// Vehicle shaders, and shader precompilation.
public sealed partial class GameSettingGraphicXmlComponent
{
    /// <summary>
    /// Goes by the stored choice, whether or not the toon shader's data is available.
    /// </summary>
    private static bool IsToon => Picture is { vehicleShader: EVehicleShader.Custom, vehicleShaderOverrideGuid: ShaderMaterialManager.ToonGuid };

    private void AddShaders(SettingRows rows)
    {
        ShaderMaterialManager shaders = ShaderMaterialManager.Instance;
        // Only shaders that pass verification are offered. The list is made once per build of the
        // rows and shared by the lambdas below.
        List<CustomShaderData> custom = shaders.GetVehicleShaderDataList().FindAll(shader => shaders.GetVerifiedCustomShaderData(shader.guid) is not null);
        rows.AddChoice("VehicleShader", "VehicleShader", GetEffectiveShader, chosen =>
        {
            Picture.vehicleShader = chosen;
            // Custom needs a valid guid: an earlier choice is kept if it is still in the list,
            // otherwise the first shader is taken. There is a first one, since Custom is offered
            // only when the list is not empty.
            if (chosen == EVehicleShader.Custom && !custom.Exists(IsChosen))
                Picture.vehicleShaderOverrideGuid = custom[0].guid;
            ReloadMaterials();
        }, Enum.GetValues<EVehicleShader>().Where(shader => shader != EVehicleShader.Custom || custom.Count > 0).Select(static shader => (shader, LocalizationManager.Get(shader.ToString()))));
        // The effective shader is Custom only if the chosen guid is in the list, so the getter's
        // fallbacks matter only while this row does not apply.
        rows.AddGroup("CustomShaderRow", () => GetEffectiveShader() == EVehicleShader.Custom, () => rows.AddChoice("CustomShader", "CustomShader",
            () => (custom.Find(IsChosen) ?? custom.FirstOrDefault())?.guid ?? "", UseCustomShader,
            custom.Select(static shader => (shader.guid, shader.displayName.GetDisplayName()))));
        rows.AddGroup("ToonModeRow", () => !IsToon && shaders.GetVerifiedCustomShaderData(ShaderMaterialManager.ToonGuid) is not null,
            () => rows.AddButton("ToonMode", "ToonMode", "SwitchOn", () =>
            {
                UseCustomShader(ShaderMaterialManager.ToonGuid);
                // The button changes the setting outside a value row, so it has to commit the
                // change itself.
                rows.Commit(isFinal: true);
            }));
        rows.AddText("VehicleShaderCamoText", "ForLaterVehicles");
        rows.AddButton("CompileShader", "CompileShader", "PrepareShaders", () => CompileShaders().Forget("Preparing shaders"));

        static bool IsChosen(CustomShaderData shader) => shader.guid == Picture.vehicleShaderOverrideGuid;

        // Without the shader's package, vehicles use the default shader. The choice is kept, as the package may return.
        EVehicleShader GetEffectiveShader() => Picture.vehicleShader == EVehicleShader.Custom && !custom.Exists(IsChosen) ? EVehicleShader.Lit : Picture.vehicleShader;
    }

    private static void UseCustomShader(string guid)
    {
        (Picture.vehicleShader, Picture.vehicleShaderOverrideGuid) = (EVehicleShader.Custom, guid);
        ReloadMaterials();
    }

    /// <summary>Reloads the vehicle in the garage, as materials are assigned when a vehicle is built.</summary>
    private static void ReloadMaterials()
    {
        // Cleared before the reload, so that the rebuilt vehicle does not reuse what was cached
        // for the old shader. Outside the garage, clearing is all that happens.
        AssetShaderManager.Clear();
        DIYCombineMeshManager.Instance.Clear();
        if (GarageManager.Instance.inGarage.Get())
            ReloadWhenLoaded(GarageManager.Instance).Forget("Shading the vehicle anew");

        // The garage ignores requests while a vehicle is loading, and players may change the setting quickly.
        static async Task ReloadWhenLoaded(GarageManager garage)
        {
            await Frame.Until(() => !garage.inGarage.Get() || garage.GetVehicle() is { IsLoaded: true }, garage.Object.Token);
            garage.ReloadVehicle();
        }
    }

    private async Task CompileShaders()
    {
        // The player may leave by the back key during compilation, which then continues.
        (Control overlay, TextBlock text) = (view.CompileOverlay, view.CompileOverlayText);
        // Replaces the text of an earlier run before the overlay becomes visible.
        ShowProgress("");
        overlay.IsVisible = true;
        try
        {
            await AssetBundleManager.Instance.CompileShaderVariants(ShowProgress);
            GameDialog.ShowToast(LocalizationManager.Get("ShadersPrepared"));
        }
        finally
        {
            // Runs on failure too, as the overlay would otherwise stay over the page. The message
            // above appears only on success.
            overlay.IsVisible = false;
        }

        void ShowProgress(string shader) => text.Text = LocalizationManager.Format("CompileShaderProgress", shader);
    }
}
