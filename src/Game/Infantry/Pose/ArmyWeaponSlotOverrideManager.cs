using System.Text.Json;

namespace Vantrel.Core.FPS;

public enum EArmyWeaponSlotOverrideScope { Character = 0, Universal = 1 }

/// <summary>Grips that the player has saved, for a weapon in the hands of one character or of all. They replace the weapon's own grip.</summary>
public static class ArmyWeaponSlotOverrideManager
{
    public const string Group = "ArmyWeaponSlotOverride";

    /// <summary>JSON format of the grips. It includes fields and leaves out read-only properties, so that a vector is just x, y and z.</summary>
    internal static readonly JsonSerializerOptions Format = new() { IncludeFields = true, IgnoreReadOnlyProperties = true, PropertyNamingPolicy = JsonNamingPolicy.CamelCase };

    public static string Key(string weaponGuid, string characterGuid, EArmyWeaponSlotOverrideScope scope) =>
        scope == EArmyWeaponSlotOverrideScope.Universal ? weaponGuid : $"{weaponGuid}@{characterGuid}";

    public static string Read(string key) => CommonDataManager.IsValid ? CommonDataManager.Instance.GetPropertyValue(Group, key, "") ?? "" : "";

    /// <summary>
    /// Reads a saved grip. A text that cannot be read counts as none, and stays in the profile until the player replaces or clears it.
    /// </summary>
    public static bool TryRead(string key, out ArmyWeaponSlotSnapshot snapshot)
    {
        snapshot = default;
        if (Read(key) is not { Length: > 0 } text)
            return false;

        try
        {
            // The text must contain a known field, since any other object would be read as all zeros.
            if (JsonSerializer.Deserialize<ArmyWeaponSlotSnapshot>(text, Format) is { IsFinite: true } read && text.Contains(nameof(read.leftHandTargetOffset)))
            {
                snapshot = read;
                return true;
            }
        }
        catch (JsonException)
        {
            // Reported below, like numbers that are out of range.
        }

        EngineLog.Warning($"The saved grip '{key}' cannot be read. The weapon is held as it ships.");
        return false;
    }

    /// <summary>Finds the saved grip of a weapon. One for this character takes precedence over one for all.</summary>
    public static bool TryGet(string weaponGuid, string characterGuid, out ArmyWeaponSlotSnapshot snapshot) =>
        TryRead(Key(weaponGuid, characterGuid, EArmyWeaponSlotOverrideScope.Character), out snapshot)
        || TryRead(Key(weaponGuid, characterGuid, EArmyWeaponSlotOverrideScope.Universal), out snapshot);

    public static bool Has(string weaponGuid, string characterGuid, EArmyWeaponSlotOverrideScope scope) => TryRead(Key(weaponGuid, characterGuid, scope), out _);

    public static void Set(string weaponGuid, string characterGuid, EArmyWeaponSlotOverrideScope scope, ArmyWeaponSlotSnapshot snapshot) =>
        Write(Key(weaponGuid, characterGuid, scope), JsonSerializer.Serialize(snapshot, Format));

    public static void Clear(string weaponGuid, string characterGuid, EArmyWeaponSlotOverrideScope scope) => Write(Key(weaponGuid, characterGuid, scope), "");

    private static void Write(string key, string text)
    {
        CommonDataManager.Instance.SetPropertyValue(Group, key, text);
        CommonDataManager.Instance.SaveStorage();
    }
}
