using GServerCrossPlatformGameImplSharedLibs.Message;

namespace Vantrel.Core;

/// <summary>What the player has built, earned or set up is his own: a script may only propose to change it.</summary>
internal static class PlayerConfirmation
{
    private const int MaxQuestionLength = 500;

    /// <summary>Does it at once for the game itself, and for a script if the player agrees.</summary>
    /// <param name="question">In the player's language. The script may have chosen a name in it.</param>
    /// <param name="change">What he is asked about.</param>
    public static void Ask(string question, Action change)
    {
        if (LuaOwner.Current is { } script)
            GameDialog.Ask(LocalizationManager.Label(script.Mod, MessageBounds.Clamp(question, MaxQuestionLength)), change);
        else
            change();
    }
}
