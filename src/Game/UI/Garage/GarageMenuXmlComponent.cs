using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>What can be done with the vehicle in the garage. The way to its ammunition tells what is loaded now.</summary>
public sealed class GarageMenuXmlComponent : GarageXmlComponent
{
    private const int VisibleAmmoSlotCount = 3;

    /// <summary>Numbers the previews, so that a late one does not write over a newer one.</summary>
    private int _preview;

    public override void OnActivate() => RefreshCustomize();

    public override void AddListeners()
    {
        base.AddListeners();
        view.AmmunitionButton.Click += OnAmmunitionClicked;
        GarageManager.Instance.OnVehicleLoaded += RefreshCustomize;
        VtrEventManager.AddListener<AmmunitionChangedEvent>(OnAmmunitionChanged);
    }

    public override void RemoveListeners()
    {
        view.AmmunitionButton.Click -= OnAmmunitionClicked;
        GarageManager.Instance.OnVehicleLoaded -= RefreshCustomize;
        VtrEventManager.RemoveListener<AmmunitionChangedEvent>(OnAmmunitionChanged);
        base.RemoveListeners();
    }

    private static void OnAmmunitionClicked(object? sender, RoutedEventArgs e)
    {
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
        {
            AmmunitionXmlCtrl.vehicleInfo = vehicle;
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.AMMUNITION_PANEL);
        }

        DBManager.Instance.TrackEvent("garage_action", "ammunition");
    }

    private void OnAmmunitionChanged(AmmunitionChangedEvent change) => RefreshAmmoPreview();

    private void RefreshCustomize()
    {
        view.MiscFlyout.IsVisible = GarageManager.Instance.GetVehicle() is not null;
        RefreshAmmoPreview();
    }

    private void RefreshAmmoPreview() => RefreshAmmoPreviewAsync(++_preview).Forget("The preview of the ammunition");

    private async Task RefreshAmmoPreviewAsync(int preview)
    {
        view.AmmunitionButton.IsVisible = false;
        if (!GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            return;

        List<(string Key, TankFireParameter Gun)> guns = await AmmunitionUtil.LoadTankFireParams(vehicle);
        if (!IsAlive || preview != _preview)
            return;

        TemplateSlot template = ctrl.GetTemplate("tpl-ammo-slot")!;
        view.AmmunitionSlots.Children.Clear();
        foreach ((BulletData shell, int count) in LoadedShells(guns, AmmunitionUtil.FindConfig(vehicle.GetVehicleName())).Take(VisibleAmmoSlotCount))
        {
            Control slot = template.CloneInto(view.AmmunitionSlots);
            UDocUIUtil.FindElement<Icon>(slot, "icon")!.Sprite = UiSprite.Of(shell.GetBulletIcon());
            UDocUIUtil.FindElement<TextBlock>(slot, "count")!.Text = $"×{count}";
            ToolTip.SetTip(slot, shell.GetBulletName());
        }

        view.AmmunitionButton.IsVisible = view.AmmunitionSlots.Children.Count > 0;
    }

    /// <summary>Gun by gun, in the order in which the player wants them used.</summary>
    private static IEnumerable<(BulletData Shell, int Count)> LoadedShells(
        IEnumerable<(string Key, TankFireParameter Gun)> guns, CommonData.AmmunitionConfigure? config)
    {
        foreach ((_, TankFireParameter gun) in guns)
        {
            CommonData.AmmunitionConfigure.AmmunitionSlotInfo slot = AmmunitionUtil.ResolveSlotInfo(gun, config);
            foreach (int kind in AmmunitionUtil.ResolveDisplayOrder(gun, slot))
            {
                if (slot.bulletArray[kind] > 0)
                    yield return (gun.bulletData[kind].GetActualBullet(0), slot.bulletArray[kind]);
            }
        }
    }
}
