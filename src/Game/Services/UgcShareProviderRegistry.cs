using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>An open workshop, as seen by the browser of shared designs.</summary>
public interface IUgcShareProvider
{
    UgcCategory GetCategory();

    /// <summary>Whether the workshop has a design that can be shared.</summary>
    bool HasCurrent();
    string? GetCurrentName();

    /// <summary>Asks the player, then shares the design.</summary>
    void Share();
}

/// <summary>Finds the share provider of the running game mode.</summary>
public static class UgcShareProviderRegistry
{
    /// <summary>Set by the online layer. Returns null for modes in which there is nothing to share.</summary>
    public static Func<BaseGameMode, IUgcShareProvider?>? Resolver { get; set; }

    public static IUgcShareProvider? Resolve() => GameModeManager.HasActiveGameMode ? Resolver?.Invoke(GameModeManager.Instance.GetGameMode()!) : null;
}
