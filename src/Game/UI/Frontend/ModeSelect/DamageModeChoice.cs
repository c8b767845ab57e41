namespace Vantrel.Core;

/// <summary>The player's damage mode, stored in the profile.</summary>
internal static class DamageModeChoice
{
    public const string Group = "Misc";
    private const string Key = "DamageMode";

    /// <param name="unchosen">Used if the player has never chosen, as the current mode may be that of a room. Null keeps the current mode.</param>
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
