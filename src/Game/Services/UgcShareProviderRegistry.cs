using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>An open workshop, as the browser of shared designs sees it.</summary>
public interface IUgcShareProvider
{
    UgcCategory GetCategory();

    /// <summary>It holds a design that can be shared.</summary>
    bool HasCurrent();
    string? GetCurrentName();

    /// <summary>Asks the player, and shares it.</summary>
    void Share();
}

/// <summary>Knows how to share what the running mode is about.</summary>
public static class UgcShareProviderRegistry
{
    /// <summary>Set by the online layer. Null for modes in which there is nothing to share.</summary>
    public static Func<BaseGameMode, IUgcShareProvider?>? Resolver { get; set; }

    public static IUgcShareProvider? Resolve() => GameModeManager.HasActiveGameMode ? Resolver?.Invoke(GameModeManager.Instance.GetGameMode()!) : null;
}
