namespace Vantrel.Core.FPS;

/// <summary>A pair of weapons with a name.</summary>
public sealed class ArmyWeaponPreset
{
    public string guid = "";
    public string name = "";
    public string primaryGuid = "";
    public string secondaryGuid = "";

    /// <summary>The name of the first preset is a text key until the player gives it another name.</summary>
    public string GetDisplayName() => name == ArmyWeaponLoadoutManager.FirstName ? LocalizationManager.Get(name) : name;

    public string GetSlotGuid(int slot) => slot == ArmyWeaponLoadoutManager.PrimarySlot ? primaryGuid : secondaryGuid;

    public void SetSlotGuid(int slot, string id)
    {
        if (slot == ArmyWeaponLoadoutManager.PrimarySlot)
            primaryGuid = id;
        else
            secondaryGuid = id;
    }
}

/// <summary>
/// Which weapons soldiers carry: the player's by presets that all his soldiers share, bots by chance. It has
/// no state: all data is read from the profile, and every change is saved.
/// </summary>
public static class ArmyWeaponLoadoutManager
{
    public const int SlotCount = 2, PrimarySlot = 0, SecondarySlot = 1;
    public const string Group = "ArmyWeaponLoadout", PresetsKey = "Presets", CurrentKeyPrefix = "Current@", FirstName = "Default";

    /// <summary>GUID of the preset that replaces an unreadable table. Screens pass it back, so it must stay the same.</summary>
    private const string StandInGuid = "00000000000000000000000000000000";

    public static (int Min, int Max) DefaultRankRange => BaseGameMode.DefaultArmyWeaponRankRange;

    private static BaseGameMode? Mode => GameModeManager.HasActiveGameMode ? GameModeManager.Instance.GetGameMode() : null;

    public static List<WeaponInfo> GetAllWeapons() => VehicleInfoManager.Instance.GetWeaponInfos(DefaultRankRange);

    public static List<WeaponInfo> GetAvailableWeapons() => Mode?.GetAvailableWeapons() ?? GetAllWeapons();

    public static WeaponInfo? FindWeapon(string weaponGuid, IEnumerable<WeaponInfo> pool) =>
        weaponGuid.Length == 0 ? null : pool.FirstOrDefault(weapon => weapon.GetLoadGUID() == weaponGuid);

    public static bool IsWeaponAvailable(string weaponGuid, IEnumerable<WeaponInfo> available) => FindWeapon(weaponGuid, available) is not null;

    public static bool IsPresetAvailable(ArmyWeaponPreset preset, IReadOnlyList<WeaponInfo> available) =>
        IsWeaponAvailable(preset.primaryGuid, available) && IsWeaponAvailable(preset.secondaryGuid, available);

    /// <summary>The ranks of a weapon as text, such as "I-III", or "IV" alone.</summary>
    public static string FormatRankRange(WeaponInfo weapon)
    {
        (string lowest, string highest) = (Numeral(weapon.supportRanks.X), Numeral(weapon.supportRanks.Y));
        return lowest == highest ? lowest : $"{lowest}-{highest}";

        static string Numeral(float rank) => Math.Clamp((int)MathF.Round(rank), VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank).ToRomanDisplay();
    }

    /// <summary>A copy of the player's presets. A new profile gets one preset with the first two weapons of the catalogue.</summary>
    public static List<ArmyWeaponPreset> GetPresets() => LoadTable().presets;

    public static ArmyWeaponPreset? FindPreset(string presetGuid) => FindPreset(presetGuid, GetPresets());

    public static ArmyWeaponPreset? FindPreset(string presetGuid, List<ArmyWeaponPreset> presets) =>
        presetGuid.Length == 0 ? null : presets.Find(preset => preset.guid == presetGuid);

    public static ArmyWeaponPreset CreatePreset(string name, ArmyWeaponPreset? copyFrom)
    {
        PresetTable table = LoadTable();
        table.presets.Add(NewPreset(name, copyFrom?.primaryGuid ?? "", copyFrom?.secondaryGuid ?? ""));
        SaveTable(table);
        return table.presets[^1];
    }

    public static void RenamePreset(string presetGuid, string name) => Change(presetGuid, preset => preset.name = name);

    public static void SetPresetWeapon(string presetGuid, int slot, WeaponInfo weapon) => Change(presetGuid, preset => preset.SetSlotGuid(slot, weapon.GetLoadGUID()));

    /// <summary>Deletes a preset. Returns false for an unknown one, and for the last, which stays.</summary>
    public static bool DeletePreset(string presetGuid)
    {
        PresetTable table = LoadTable();
        if (table.presets.Count < 2 || table.presets.RemoveAll(preset => preset.guid == presetGuid) == 0)
            return false;

        SaveTable(table);
        return true;
    }

    /// <summary>The preset that was chosen for this soldier, or the first one.</summary>
    public static ArmyWeaponPreset? GetCurrentPreset(string soldierGuid)
    {
        List<ArmyWeaponPreset> presets = GetPresets();
        return FindPreset(Read(CurrentKeyPrefix + soldierGuid), presets) ?? presets.FirstOrDefault();
    }

    public static void SetCurrentPreset(string soldierGuid, string presetGuid) => Write(CurrentKeyPrefix + soldierGuid, presetGuid);

    /// <summary>A weapon for each slot; empty if none is available. An unavailable weapon is replaced by the first or second available one.</summary>
    public static List<WeaponInfo> ResolvePreset(ArmyWeaponPreset? preset, IReadOnlyList<WeaponInfo> available) => available.Count == 0
        ? []
        : [.. Enumerable.Range(0, SlotCount).Select(slot => FindWeapon(preset?.GetSlotGuid(slot) ?? "", available) ?? available[Math.Min(slot, available.Count - 1)])];

    public static List<WeaponInfo> LoadPlayerWeapons(string soldierGuid) =>
        ResolvePreset(GetCurrentPreset(soldierGuid), GetAvailableWeapons() is { Count: > 0 } available ? available : GetAllWeapons());

    public static List<WeaponInfo> PickRandomBotWeapons() =>
        (Mode?.GetAvailableBotWeapons() is { Count: > 0 } allowed ? allowed : GetAllWeapons()) is { Count: > 0 } pool ? [Rand.Game.Pick(pool), Rand.Game.Pick(pool)] : [];

    private static List<WeaponInfo> GetDefaultWeapons() => ResolvePreset(null, GetAllWeapons());

    private static ArmyWeaponPreset NewPreset(string name, string primaryGuid, string secondaryGuid) =>
        new() { guid = Guid.NewGuid().ToString("N"), name = name, primaryGuid = primaryGuid, secondaryGuid = secondaryGuid };

    private static void Change(string presetGuid, Action<ArmyWeaponPreset> change)
    {
        PresetTable table = LoadTable();
        if (FindPreset(presetGuid, table.presets) is not { } preset)
            return;

        change(preset);
        SaveTable(table);
    }

    private static PresetTable LoadTable()
    {
        bool isReadable = TryParse(Read(PresetsKey), out PresetTable table);
        if (table.presets.Count > 0 || !CommonDataManager.IsValid || GetDefaultWeapons() is not [var primary, var secondary])
            return table;

        table.presets.Add(NewPreset(FirstName, primary.GetLoadGUID(), secondary.GetLoadGUID()));

        // An unreadable table stays in the profile until the player changes the presets.
        if (isReadable)
            SaveTable(table);
        else
            table.presets[0].guid = StandInGuid;
        return table;
    }

    private static bool TryParse(string json, out PresetTable table)
    {
        try
        {
            table = json.Length == 0 ? new PresetTable() : RecordJson.Read<PresetTable>(json);
            table.presets.RemoveAll(static preset => preset is null);
            return true;
        }
        catch (BadDataException e)
        {
            GameLog.Info(LogModule.Battle, $"The weapon presets of the profile cannot be read, and the default stands in: {e.Message}");
            table = new PresetTable();
            return false;
        }
    }

    private static void SaveTable(PresetTable table) => Write(PresetsKey, RecordJson.Write(table));

    private static string Read(string key) => CommonDataManager.IsValid ? CommonDataManager.Instance.GetPropertyValue(Group, key, "") : "";

    private static void Write(string key, string value)
    {
        CommonDataManager.Instance.SetPropertyValue(Group, key, value);
        CommonDataManager.Instance.SaveStorage();
    }

    private sealed class PresetTable
    {
        public List<ArmyWeaponPreset> presets = [];
    }
}
