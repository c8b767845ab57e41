using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>Small things that modes and scripts remember in the player's profile, by group and key.</summary>
[LuaApi]
public static class StorageAPI
{
    /// <summary>A number that was kept, or the default.</summary>
    public static float GetNumberValue(string group, string key, float defaultValue) => Get(group, key, defaultValue);

    /// <summary>Keeps about seven digits of a number. Longer ones, such as os.time(), are best kept as a text.</summary>
    public static void SetNumberValue(string group, string key, float value) => Set(group, key, value);

    /// <summary>A text that was kept, or the default.</summary>
    public static string GetStringValue(string group, string key, string defaultValue) => Get(group, key, defaultValue);

    /// <summary>Keeps a text.</summary>
    public static void SetStringValue(string group, string key, string value) => Set(group, key, value);

    /// <summary>A boolean that was kept, or the default.</summary>
    public static bool GetBooleanValue(string group, string key, bool defaultValue) => Get(group, key, defaultValue);

    /// <summary>Keeps a boolean.</summary>
    public static void SetBooleanValue(string group, string key, bool value) => Set(group, key, value);

    /// <summary>A list of texts that was kept, or the default.</summary>
    public static string[] GetStringArrayValue(string group, string key, string[] defaultValue) => Get(group, key, defaultValue);

    /// <summary>Keeps a list of texts.</summary>
    public static void SetStringArrayValue(string group, string key, string[] value) => Set(group, key, value);

    /// <summary>Saves the profile with the next frame. Changed values stay in memory until then.</summary>
    public static void SaveStorage() => CommonDataManager.Instance.SaveStorage();

    private static T Get<T>(string group, string key, T defaultValue) => CommonDataManager.Instance.GetPropertyValue(group, key, defaultValue);

    /// <summary>Checks the owner of the group. The game's own screens do not use this method, even if a script has opened them.</summary>
    private static void Set<T>(string group, string key, T value)
    {
        if (LuaOwner.Current is { } script && CommonDataManager.Instance.FindOwner(group) is { } owner && owner != script.Mod)
            throw new LuaException($"the group '{group}' belongs to {owner}");
        if (LuaOwner.Current is not null && group is ArmyWeaponLoadoutManager.Group or ArmyWeaponSlotOverrideManager.Group)
            throw new LuaException($"the group '{group}' belongs to the player");
        CommonDataManager.Instance.SetPropertyValue(group, key, value);
    }
}
