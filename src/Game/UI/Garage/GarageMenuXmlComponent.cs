/*
 * Builds the action buttons once on activation, and afterwards changes only their texts and
 * visibility. _entries pairs each action with its button, so OnActivate must fill it before
 * BindL10n can label anything. The ammunition button stands apart: its preview loads
 * asynchronously, and a request number discards results that a later refresh has overtaken.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Actions for the vehicle in the garage. The ammunition button previews the current load.</summary>
public sealed partial class GarageMenuXmlComponent : GarageXmlComponent
{
    private const int VisibleAmmoSlotCount = 3;

    private readonly List<(GarageAction Action, Button Button)> _entries = [];

    /// <summary>Request ID, so that a late preview does not replace a newer one.</summary>
    private int _previewRequestId;

    public override void OnActivate()
    {
        foreach (GarageAction action in Actions())
            _entries.Add((action, AddButton(action)));
        RefreshCustomize();
    }

    public override void BindL10n()
    {
        foreach ((GarageAction action, Button button) in _entries)
            button.Part<TextBlock>("action-label").Text = LocalizationManager.Get(action.TextKey);
        RefreshAmmoPreview();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.AmmunitionButton.Click += OnAmmunitionClicked;
        Listen(GarageManager.Instance.OnVehicleLoaded, RefreshCustomize);
        Listen<AmmunitionChangedEvent>(_ => RefreshAmmoPreview());
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, RefreshAmmoPreview);
    }

    private Button AddButton(GarageAction action)
    {
        var button = (Button)ctrl.GetTemplate("tpl-garage-action")!.CloneInto(action.IsAppearance ? view.CustomizeFlyout : view.MiscFlyout);
        button.Tag = action.TrackName;
        button.Part<Icon>("action-icon").Data = (Geometry?)button.FindResource(action.Glyph);
        button.Click += (_, _) =>
        {
            // The unit is looked up at the click, because the vehicle may have changed since the
            // button was built. While it is absent or still loading, the action does not run, but
            // the click is reported all the same.
            if (GarageManager.Instance.GetVehicle() is { IsLoaded: true } unit)
                action.Open(unit);
            DBManager.Instance.TrackEvent("garage_action", action.TrackName);
        };
        return button;
    }

    private static void OnAmmunitionClicked(object? sender, RoutedEventArgs e)
    {
        if (GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
        {
            // Set before the panel is requested, as that call does not carry the vehicle.
            AmmunitionXmlCtrl.vehicleInfo = vehicle;
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.AMMUNITION_PANEL);
        }

        DBManager.Instance.TrackEvent("garage_action", "ammunition");
    }

    private void RefreshCustomize()
    {
        VehicleInfo? vehicle = GarageManager.Instance.GetVehicle()?.VehicleInfo;
        view.MiscFlyout.IsVisible = vehicle is not null;
        // With no vehicle the pattern does not match, so this group is hidden too.
        view.CustomizeFlyout.IsVisible = vehicle is { type: not VehicleInfo.Type.Army, forbidCustomize: false };
        foreach ((GarageAction action, Button button) in _entries)
            button.IsVisible = vehicle is not null && action.Suits(vehicle);

        // Hide the button until the new vehicle's preview is ready. When only the ammunition changes, the button stays visible.
        view.AmmunitionButton.IsVisible = false;
        RefreshAmmoPreview();
    }

    /// <summary>
    /// Each call takes a new number. If requests 4 and 5 overlap, 4 finds the field at 5 after its
    /// awaits and stops, whichever of them finishes first.
    /// </summary>
    private void RefreshAmmoPreview() => RefreshAmmoPreviewAsync(++_previewRequestId).Forget("The preview of the ammunition");

    private async Task RefreshAmmoPreviewAsync(int preview)
    {
        if (!GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle))
            return;

        List<(string Key, TankFireParameter Gun)> guns = await AmmunitionUtil.LoadTankFireParams(vehicle);
        IReadOnlyList<FlightFireData> weapons = await AmmunitionUtil.LoadFlightWeapons(vehicle);
        // Checked after the last await and before the view is touched: by now the component may be
        // gone or another vehicle selected. The old slots are cleared only past this point, so an
        // overtaken request leaves them alone.
        if (!IsAlive || preview != _previewRequestId)
            return;

        TemplateSlot template = ctrl.GetTemplate("tpl-ammo-slot")!;
        view.AmmunitionSlots.Children.Clear();
        (string, int, BulletData Shell, int Count)[] all = [.. AmmunitionUtil.LoadedShells(guns, vehicle)], loaded = Array.FindAll(all, static shell => shell.Count > 0);

        // With empty racks, show the vehicle's shells anyway: the player must still be able to load some.
        IEnumerable<(BulletData, int?)> shells = (loaded.Length > 0 ? loaded : all).Select(static shell => (shell.Shell.GetActualBullet(0), (int?)shell.Count));
        // Belts have no count; the null becomes an empty label below, where a shell with none left
        // would show ×0.
        IEnumerable<(BulletData, int?)> belts = weapons.SelectMany(static weapon => weapon.Bullets).Select(static shell => (shell.GetActualBullet(0), (int?)null));
        // Shells come before belts and share the limit: two kinds of shell and four belts give two
        // shells and the first belt.
        foreach ((BulletData shell, int? count) in shells.Concat(belts).Take(VisibleAmmoSlotCount))
        {
            Control slot = template.CloneInto(view.AmmunitionSlots);
            slot.Part<Icon>("icon").Sprite = UiSprite.Of(shell.GetBulletIcon());
            slot.Part<TextBlock>("count").Text = count is null ? "" : $"×{count}";
            ToolTip.SetTip(slot, shell.GetBulletName());
        }

        // Ends the hiding begun in RefreshCustomize, unless the vehicle has neither shells nor
        // belts.
        view.AmmunitionButton.IsVisible = view.AmmunitionSlots.Children.Count > 0;
    }
}
