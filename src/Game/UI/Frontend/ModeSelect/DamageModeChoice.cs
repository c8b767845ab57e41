namespace Vantrel.Core;

/// <summary>The player's choice of what decides about a vehicle's end. It holds from one start of the game to the next.</summary>
internal static class DamageModeChoice
{
    public const string Group = "Misc";
    private const string Key = "DamageMode";

    /// <param name="unchosen">For players who have never chosen: a room may have left its own rule in force. Null keeps what there is.</param>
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
