/*
 * Builds a minimap from plugins and shows the name, description and rules of the current game
 * mode. OnActivate creates the minimap host, which QuarterTick then drives and RemoveListeners
 * stops, so it has to run before them. Refresh replaces the labels and rebuilds the rule rows from
 * the current settings, so it can be called repeatedly. A selection in the card list passes the
 * vehicle's preferred spawn point type on to the map.
 */
using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Summary of the battle: mode, map and rules. In some modes, a click on the map selects the spawn zone.</summary>
public sealed class VehiclePickBattleInfoComponent : VehiclePickXmlComponentBase, IQuarterTickable
{
    private MinimapPluginHost _minimapHost = null!;
    /// <summary>
    /// Stays null without a game mode or if the mode has no spawn zone selection. The hint is then
    /// hidden and vehicle selections have no effect on the map.
    /// </summary>
    private MinimapSpawnZonePlugin? _spawnZonePlugin;

    public override void OnActivate()
    {
        _minimapHost = new MinimapPluginHost(UDocUIUtil.SharedTemplate("ZoomableMap").CloneInto(view.VPMap));
        _minimapHost.AddPlugin(new MinimapGridPlugin());
        _minimapHost.AddPlugin(new TacticalImagePlugin());
        _minimapHost.AddPlugin(new MinimapSceneIconPlugin());
        TacticalPanZoomPlugin panZoom = _minimapHost.AddPlugin(new TacticalPanZoomPlugin());
        if (GameModeManager.Instance.GetGameMode() is { } mode && mode.GetPlugin<SpawnZoneSelectionPlugin>() is not null)
            _spawnZonePlugin = _minimapHost.AddPlugin(new MinimapSpawnZonePlugin(GameDataManager.PlayerTeam, mode.CanSpawnAllTeams()));
        view.VPSpawnZoneHint.IsVisible = _spawnZonePlugin is not null;
        _minimapHost.Start();

        view.VPMapZoomSlider.Maximum = panZoom.MaxZoom;
        view.VPMapZoomSlider.Changed += panZoom.SetZoom;
        // The counterpart of the line above: zooming on the map itself moves the slider. A normal
        // change of the value here could send the zoom back to the map and start a loop.
        panZoom.OnZoomChanged += view.VPMapZoomSlider.SetQuietly;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Entity.Get<VehiclePickCardListComponent>()!.OnVehicleSelected += OnVehicleSelected;
    }

    public override void RemoveListeners()
    {
        _minimapHost.Stop();
        base.RemoveListeners();
    }

    public override void BindL10n() => Refresh();

    /// <summary>Updates the map, whose image may be rendered some frames later.</summary>
    public void QuarterTick(float interval) => _minimapHost.Tick(interval);

    public void Refresh()
    {
        BaseGameMode? mode = GameModeManager.Instance.GetGameMode();
        view.VPModeNameLabel.Text = mode is null ? "--" : LocalizationManager.Get(mode.GetModeName());
        view.VPModeDescriptionLabel.Text = mode is null ? "" : LocalizationManager.Get(mode.GetModeDescription());
        view.VPDamageModeLabel.Text = LocalizationManager.Get(GameDataManager.DamageMode.ToString());
        view.VPMapNameLabel.Text = MapDataManager.Instance.GetMapName();

        // The rules of this battle, which may be those of a room.
        view.VPModeSettingsContainer.Children.Clear();
        AddRow("RepairTimeCoff", GameDataManager.RepairTimeCoff.ToString("0.0", CultureInfo.InvariantCulture));
        AddRow("ShellStrength", GameDataManager.ShellStrength);
        AddRow("AllowAutoAim", GameDataManager.IsAllowAutoAim.ToOption());
        AddRow("MoonGravity", GameDataManager.IsMoonGravity.ToOption());
        // This limit is read from the stored game mode setting and not from the rules of the
        // battle, and it is listed only for offline battles.
        if (GameDataManager.OfflineMode.Get())
            AddRow("MaxMultiPlayerCount", CommonDataManager.Instance.GetGameModeSetting().maxMultiPlayerCount.ToString(CultureInfo.InvariantCulture));
        AddRow("DisplayPenetration", GameDataManager.DisplayPenetration.ToOption());
        AddRow("DispersionMode", GameDataManager.DispersionMode.ToOption());
        if (!GameDataManager.DispersionMode)
            AddRow("RangeFinder", GameDataManager.RangeFinder);
        AddRow("ZoomRatio", GameDataManager.ZoomRatio);
        AddRow("BotSmoke", GameDataManager.BotSmoke.ToOption());
    }

    private void OnVehicleSelected(VehicleInfo vehicle) => _spawnZonePlugin?.SetSpawnPointType(vehicle.GetPreferSpawnPointType());

    /// <summary>
    /// The name of the enum value is also its localization key, so a new or renamed value needs a
    /// matching text. The string overload translates only the key and shows the value as it is.
    /// </summary>
    private void AddRow(string key, Enum value) => AddRow(key, LocalizationManager.Get(value.ToString()));

    private void AddRow(string key, string value)
    {
        Control row = ctrl.GetTemplate("tpl-info-row")!.CloneInto(view.VPModeSettingsContainer);
        row.Part<TextBlock>("info-key").Text = LocalizationManager.Get(key);
        row.Part<TextBlock>("info-value").Text = value;
    }
}
