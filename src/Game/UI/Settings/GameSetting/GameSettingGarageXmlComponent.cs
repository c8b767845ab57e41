/*
 * Builds the garage page and moves the garage to another map when the player picks one. Garage
 * maps are entries in a stored list, and the entry marked as selected is the one that Chosen
 * returns and the start point rows edit. Picking a map runs MoveGarage, which marks the entry,
 * reloads the scene, waits for the vehicle, places it, and then saves and refreshes the rows.
 * Edits to the chosen entry need no reload: they only snap the vehicle to its start position.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Settings page for the garage: its vehicle, music and map.</summary>
public sealed class GameSettingGarageXmlComponent : GameSettingXmlComponent
{
    /// <summary>In metres and degrees. The game's own maps are smaller.</summary>
    private const float MaxCoordinate = 10_000, MaxAngleDegrees = 360;

    /// <summary>Placeholder while the default garage is selected.</summary>
    private static readonly CommonData.GarageMapInfo NoGarage = new();

    protected override Panel Content => view.GarageContent;

    private static MiscSetting Setting => CommonDataManager.Instance.GetMiscSetting();
    private static List<CommonData.GarageMapInfo> Garages => CommonDataManager.Instance.GetGarageMapInfoList();
    /// <summary>
    /// Falls back on the shared NoGarage object, so getters need no null check. Writing through
    /// Chosen while it is NoGarage would change that placeholder for later reads.
    /// </summary>
    private static CommonData.GarageMapInfo Chosen => Garages.Find(static garage => garage.isSelected) ?? NoGarage;

    protected override void AddRows(SettingRows rows)
    {
        rows.AddSection("Garage", "map_garage");
        rows.AddOption("GarageDefaultVehicle", "GarageDefaultVehicle", () => ref Setting.garageDefaultVehicleType);
        rows.AddChoice("VehicleBrowseType", "VehicleList", static () => Setting.vehicleBrowseType, static type =>
        {
            Setting.vehicleBrowseType = type;
            // Sent after the setting is stored, so a listener that reads the setting gets the new
            // type.
            VtrEventManager.FastDispatchEvent<GarageVehicleBrowseChangedEvent>();
        }, [(EVehicleBrowseType.Auto, LocalizationManager.Get("Auto")), (EVehicleBrowseType.Simple, LocalizationManager.Get("NamesOnly")), (EVehicleBrowseType.Full, LocalizationManager.Get("Full"))]);
        List<BackgroundSoundData> sounds = SoundBankManager.Instance.GetGarageSoundList();
        // With no sound or a single one there is nothing to choose, so the row appears from two
        // sounds on.
        rows.AddGroup("BackgroundSoundRow", () => sounds.Count > 1, () => rows.AddChoice("BackgroundSound", "GarageSound",
            static () => SoundBankManager.Instance.TryGetGarageSound(out BackgroundSoundData? sound) ? sound.guid : "", ChooseSound,
            sounds.Select(static sound => (sound.guid, sound.localizedName.GetDisplayName()))));

        // Show these sections only in the garage: in a battle, loading another map would end the battle.
        rows.AddSections("CustomGarageSection", GarageManager.Instance.inGarage.Get, () => AddCustomGarage(rows));

        rows.AddSection("GarageMisc", "Misc");
        rows.AddGroup("HostBPRow", GarageManager.Instance.inGarage.Get, () => rows.AddButton("HostBP", "BanPick", "ConfigureBanPick", EditBans));
        rows.AddButton("QuitGame", "QuitGameLabel", "Exit", static () => GameModeManager.Instance.AskToQuit());

        // The other editions have these links on the misc page.
        if (GameDataManager.isSupervisedVersion)
            LinkRows.AddCommunity(rows, "GarageChineseLinks");
    }

    private void AddCustomGarage(SettingRows rows)
    {
        // Garage maps come first. Union drops duplicates, so a map object that is in both lists is
        // offered once.
        IEnumerable<MapData> maps = MapDataManager.Instance.GetMapList(MapData.Mode.Garage).Union(MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom));
        rows.AddSection("CustomGarage", "CustomGarage");
        // The getter looks the map up instead of returning the stored guid. If the map cannot be
        // found, it yields the guid of the Default entry, which is in the list, where the stored
        // guid would match no entry.
        rows.AddChoice("GarageMap", "Map", () => MapDataManager.Instance.GetMapDataByGuid(Chosen.mapGuid)?.GetGuid() ?? "", guid => MoveGarage(guid, rows).Forget("Moving the garage"),
            [("", LocalizationManager.Get("Default")), .. maps.Select(static map => (map.GetGuid(), map.GetDisplayName()))], isList: true);
        // Shown only for a real entry, which keeps the edits below from landing in NoGarage.
        rows.AddGroup("GarageMapOptionsContainer", () => Chosen != NoGarage, () =>
        {
            rows.AddSwitch("IsPhysics", "GaragePhysics", () => Chosen.isPhysics, isOn => Change(() => Chosen.isPhysics = isOn));
            rows.AddSwitch("OverrideStartPoint", "OverrideStartPoint", () => Chosen.isOverridePosition, isOn => Change(() =>
            {
                // The flag is set before FillInPlaces gets the garage, and the vehicle is snapped
                // only after both.
                Chosen.isOverridePosition = isOn;
                GarageManager.FillInPlaces(Chosen);
            }));
            rows.AddGroup("StartPointDetailSection", () => Chosen.isOverridePosition, () =>
            {
                AddPose("GroundStart", () => ref Chosen.groundStartPosition, () => ref Chosen.groundStartEulerAngles);
                AddPose("NavalStart", () => ref Chosen.navalStartPosition, () => ref Chosen.navalStartEulerAngles);
                AddPose("AirStart", () => ref Chosen.airStartPosition, () => ref Chosen.airStartEulerAngles);
            });
        });

        // Adds a position and a rotation row. "GroundStart", for example, gives GroundStartPos and
        // GroundStartRot, each used as row name and text key.
        void AddPose(string name, SettingField<Vector3> position, SettingField<Vector3> angles)
        {
            rows.AddVector($"{name}Pos", $"{name}Pos", position, MaxCoordinate, GarageManager.Instance.SnapToStartPosition);
            rows.AddVector($"{name}Rot", $"{name}Rot", angles, MaxAngleDegrees, GarageManager.Instance.SnapToStartPosition);
        }

        // Makes the change first, so that the snap works with the new values.
        static void Change(Action change)
        {
            change();
            GarageManager.Instance.SnapToStartPosition();
        }
    }

    /// <summary>
    /// Selects the garage on the given map, or the default garage if the guid names no map. The
    /// player can leave or choose again during the awaits, so the state is checked anew after them.
    /// </summary>
    private async Task MoveGarage(string mapGuid, SettingRows rows)
    {
        MapData? map = MapDataManager.Instance.GetMapDataByGuid(mapGuid);
        // Adds an entry only for a known map that has none yet, so a garage's start points survive
        // a change of map. Choosing map A, then B, then A again adds two entries, and the third
        // choice reuses the first.
        CommonData.GarageMapInfo? fresh = map is null || Garages.Exists(IsThere) ? null : new() { mapGuid = mapGuid };
        if (fresh is not null)
            Garages.Add(fresh);
        // Writes the flag of every entry, which also deselects the previous garage. Without a map,
        // nothing matches and all flags become false, which means the default garage.
        Garages.ForEach(garage => garage.isSelected = IsThere(garage));

        WorkshopUpdateNotice.Show(map);
        GarageManager manager = GarageManager.Instance;
        await manager.AsyncReloadScene();

        // A vehicle can only be moved once it is fully loaded.
        await Frame.Until(() => !manager.inGarage.Get() || manager.GetVehicle() is { IsLoaded: true }, manager.Object.Token);
        // The wait also ends when the player leaves the garage. There is then no garage vehicle to
        // place, so the remaining steps are skipped.
        if (!manager.inGarage.Get())
            return;

        // Only a new entry gets a proposed place, as an older one may hold the player's own. If
        // another garage was chosen during the awaits, this one is no longer selected, and the
        // loaded scene may not be its map.
        if (fresh is { isSelected: true })
            OfferPlace(fresh);
        // Comes after OfferPlace, so that the vehicle goes to the places just filled in. The
        // refresh below then shows the switches that OfferPlace turned on.
        manager.SnapToStartPosition();
        CommonDataManager.Instance.SaveStorage();
        rows.Refresh();

        // Leaves the comparison to Matches, so code here should not compare the guids directly.
        bool IsThere(CommonData.GarageMapInfo garage) => map is not null && MapDataManager.Instance.Matches(garage.mapGuid, map);
    }

    /// <summary>Enables the custom position on battle maps without a start point for a garage.</summary>
    private static void OfferPlace(CommonData.GarageMapInfo garage)
    {
        // Looks at the loaded scene, so the reload must be complete. A map with a garage start
        // point is left alone, and so is one without points for team A; a map with no garage start
        // point and three team A points goes on.
        if (Scene.Collect<GarageDefaultStartPoint>().Count > 0 || PointManager.Instance.GetTeamAPoints().Length == 0)
            return;

        garage.isOverridePosition = garage.isPhysics = true;
        GarageManager.FillInPlaces(garage);
    }

    private static void ChooseSound(string guid)
    {
        // Stored first, because outside the garage nothing is reloaded and the stored guid is all
        // that remains of the choice.
        StorageAPI.SetStringValue(SoundBankManager.SOUND, SoundBankManager.BACKGROUND_SOUND, guid);
        if (GarageManager.Instance.inGarage.Get())
            GarageManager.Instance.AsyncReloadSound().Forget("The garage's sound");
    }

    private void EditBans()
    {
        // Hides the settings while the ban screen is open. Its close handler removes that screen
        // and then reopens the settings through a static call, so it needs no reference to this
        // page.
        ctrl.HideForChildScreen();
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, static form =>
        {
            // Set before Show, so the way back exists as soon as the player can close the screen.
            form.BanPick.OnClosed = static () =>
            {
                UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
                GameSettingXmlCtrl.Reopen();
            };
            form.BanPick.Show();
        });
    }
}
