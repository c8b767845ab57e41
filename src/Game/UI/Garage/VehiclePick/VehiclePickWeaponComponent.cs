/*
 * Shows a soldier's weapon presets as a row of chips, and the weapons carried in the primary and
 * secondary slots. VehiclePickDetailComponent drives it, calling Show for a soldier and Hide for
 * other vehicles. Each Show rebuilds the chips; a click on one stores the preset, while the edit
 * button and both weapon cards open the preset screen.
 */
using Avalonia.Controls;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>For soldiers: weapon presets to choose from, and the two weapons that apply in this battle.</summary>
public sealed class VehiclePickWeaponComponent : VehiclePickXmlComponentBase
{
    private readonly VehicleThumbnailBinder _thumbBinder = new();
    private SoliderInfo? _soliderInfo;

    public void Show(SoliderInfo soldierInfo)
    {
        _soliderInfo = soldierInfo;
        view.VPWeaponSection.IsVisible = true;
        ShowLoadout(soldierInfo.GetLoadGUID());
    }

    public void Hide()
    {
        // Without a soldier, OpenPresets does nothing until the next Show.
        _soliderInfo = null;
        view.VPWeaponSection.IsVisible = false;
    }

    public override void OnActivate()
    {
        view.VPWeaponEditButton.Click += (_, _) => OpenPresets();
        UDocUIUtil.OnClick(view.VPPrimaryWeaponCard, OpenPresets);
        UDocUIUtil.OnClick(view.VPSecondaryWeaponCard, OpenPresets);
    }

    public override void OnDeactivate()
    {
        _thumbBinder.DisposeAll();
        base.OnDeactivate();
    }

    private void OpenPresets()
    {
        if (_soliderInfo is not null)
            ArmyWeaponXmlCtrl.Open(_soliderInfo);
    }

    private void ShowLoadout(string soldier)
    {
        List<WeaponInfo> available = ArmyWeaponLoadoutManager.GetAvailableWeapons(), carried = ArmyWeaponLoadoutManager.LoadPlayerWeapons(soldier);
        string? current = ArmyWeaponLoadoutManager.GetCurrentPreset(soldier)?.guid;
        view.VPWeaponPresetBar.Children.Clear();
        foreach (ArmyWeaponPreset preset in ArmyWeaponLoadoutManager.GetPresets())
        {
            var chip = (Button)ctrl.GetTemplate("tpl-preset-chip")!.CloneInto(view.VPWeaponPresetBar);
            ((TextBlock)chip.Content!).Text = preset.GetDisplayName();
            chip.IsEnabled = ArmyWeaponLoadoutManager.IsPresetAvailable(preset, available);
            chip.Classes.Set("g-selected", preset.guid == current);
            // Stores the choice but redraws nothing here. The highlight moves at the next Show,
            // which follows a selection or a saved profile.
            chip.Click += (_, _) => ArmyWeaponLoadoutManager.SetCurrentPreset(soldier, preset.guid);
        }

        ShowWeapon(ArmyWeaponLoadoutManager.PrimarySlot, view.VPPrimaryWeaponIcon, view.VPPrimaryWeaponName, view.VPPrimaryWeaponType);
        ShowWeapon(ArmyWeaponLoadoutManager.SecondarySlot, view.VPSecondaryWeaponIcon, view.VPSecondaryWeaponName, view.VPSecondaryWeaponType);

        void ShowWeapon(int slot, Icon icon, TextBlock name, TextBlock type)
        {
            // A slot past the end of the carried list gives null instead of an exception, and the
            // name then reads "--".
            WeaponInfo? weapon = carried.ElementAtOrDefault(slot);
            (name.Text, type.Text) = (weapon?.GetDisplayName() ?? "--", ArmyWeaponXmlCtrl.TypeText(weapon));
            _thumbBinder.Load(icon, weapon, slot);
        }
    }
}
