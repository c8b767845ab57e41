namespace Vantrel.Core;

/// <summary>The player's choice of what decides about a vehicle's end. It holds from one start of the game to the next.</summary>
internal static class DamageModeChoice
{
    private const string Group = "Misc", Key = "DamageMode";

    public static void Load()
    {
        var stored = (EDamageMode)CommonDataManager.Instance.GetPropertyValue(Group, Key, (int)EDamageMode.ModuleBased);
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
