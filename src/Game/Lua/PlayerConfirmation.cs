using GServerCrossPlatformGameImplSharedLibs.Message;

namespace Vantrel.Core;

/// <summary>Asks the player before a script changes what he has built, earned or set up.</summary>
internal static class PlayerConfirmation
{
    private const int MaxQuestionLength = 500;

    /// <summary>Makes the change at once if the game itself calls this. For a script, only if the player agrees.</summary>
    /// <param name="question">In the player's language. It may contain a name that the script has chosen.</param>
    /// <param name="change">The action that needs his consent.</param>
    public static void Ask(string question, Action change)
    {
        if (LuaOwner.Current is { } script)
            GameDialog.Ask(LocalizationManager.Label(script.Mod, MessageBounds.Clamp(question, MaxQuestionLength)), change);
        else
            change();
    }
}
