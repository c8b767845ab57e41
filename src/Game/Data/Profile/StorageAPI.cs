using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>Small values that are stored in the player's profile, by group and key.</summary>
[LuaApi]
public static class StorageAPI
{
    /// <summary>The stored number, or the default.</summary>
    public static float GetNumberValue(string group, string key, float defaultValue) => Get(group, key, defaultValue);

    /// <summary>Stores a number with about seven digits. Store longer ones, such as os.time(), as a text.</summary>
    public static void SetNumberValue(string group, string key, float value) => Set(group, key, value);

    /// <summary>The stored text, or the default.</summary>
    public static string GetStringValue(string group, string key, string defaultValue) => Get(group, key, defaultValue);

    /// <summary>Stores a text.</summary>
    public static void SetStringValue(string group, string key, string value) => Set(group, key, value);

    /// <summary>The stored boolean, or the default.</summary>
    public static bool GetBooleanValue(string group, string key, bool defaultValue) => Get(group, key, defaultValue);

    /// <summary>Stores a boolean.</summary>
    public static void SetBooleanValue(string group, string key, bool value) => Set(group, key, value);

    /// <summary>The stored list of texts, or the default.</summary>
    public static string[] GetStringArrayValue(string group, string key, string[] defaultValue) => Get(group, key, defaultValue);

    /// <summary>Stores a list of texts.</summary>
    public static void SetStringArrayValue(string group, string key, string[] value) => Set(group, key, value);

    /// <summary>Saves the profile with the next frame. Call this after changing values.</summary>
    public static void SaveStorage() => CommonDataManager.Instance.SaveStorage();

    private static T Get<T>(string group, string key, T defaultValue) => CommonDataManager.Instance.GetPropertyValue(group, key, defaultValue);

    /// <summary>Stores a value. Scripts cannot write to groups of other mods, or to those with the player's infantry weapons.</summary>
    private static void Set<T>(string group, string key, T value)
    {
        if (LuaOwner.Current is { } script && CommonDataManager.Instance.FindOwner(group) is { } owner && owner != script.Mod)
            throw new LuaException($"the group '{group}' belongs to {owner}");
        if (LuaOwner.Current is not null && group is ArmyWeaponLoadoutManager.Group or ArmyWeaponSlotOverrideManager.Group)
            throw new LuaException($"the group '{group}' belongs to the player");
        CommonDataManager.Instance.SetPropertyValue(group, key, value);
    }
}
