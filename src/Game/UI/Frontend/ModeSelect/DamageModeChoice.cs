namespace Vantrel.Core;

/// <summary>The player's damage mode, stored in the profile.</summary>
internal static class DamageModeChoice
{
    public const string Group = "Misc";
    private const string Key = "DamageMode";

    /// <param name="unchosen">
    /// Mode for a player who has never chosen one. Null keeps the current mode, which may be that of the last room.
    /// </param>
    public static void Load(EDamageMode? unchosen = null)
    {
        var stored = (EDamageMode)CommonDataManager.Instance.GetPropertyValue(Group, Key, (int)(unchosen ?? GameDataManager.DamageMode));
        if (Enum.IsDefined(stored))
            GameDataManager.DamageMode = stored;
    }

    public static void Store(EDamageMode mode)
    {
        GameDataManager.DamageMode = mode;
        CommonDataManager.Instance.SetPropertyValue(Group, Key, (int)mode);
        CommonDataManager.Instance.SaveStorage();
    }
}
