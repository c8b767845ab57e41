namespace Vantrel.Core.VehicleWorkshop;

/// <summary>The button "File" and its menu.</summary>
public sealed class VehicleWorkshopFileMenuUIComponent : VehicleWorkshopUIComponent
{
    public override void OnActivate() => view.FileButton.Click += (_, _) => OpenMenu();

    public override void BindL10n() => view.FileButton.Content = LocalizationManager.Get("MW_File");

    private void OpenMenu()
    {
        var files = Entity.Get<VehicleWorkshopLoadSaveUIComponent>()!;
        ctrl.ContextMenu.Clear();
        ctrl.ContextMenu
            .AddItem(LocalizationManager.Get("NewVehicle"), files.NewPreset)
            .AddItem(LocalizationManager.Get("Load"), files.LoadPreset)
            .AddItem(LocalizationManager.Get("Save"), () => files.SavePreset())
            .AddDivider()
            .AddItem(LocalizationManager.Get("Stat"), Entity.Get<VehicleWorkshopStatUIComponent>()!.OpenStat)
            .AddItem(LocalizationManager.Get("Setting"), Entity.Get<VehicleWorkshopSettingUIComponent>()!.OpenSetting);
        if (VehicleWorkshopSettingUIComponent.OpenShareCentre is { } browse)
            ctrl.ContextMenu.AddItem(LocalizationManager.Get("QueryShareCode"), browse);
        ctrl.ContextMenu.ShowBelow(view.FileButton);
    }
}
