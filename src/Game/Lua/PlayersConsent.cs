namespace Vantrel.Core;

/// <summary>What the player has built or set up is his own: a script may only propose to delete it.</summary>
internal static class PlayersConsent
{
    /// <summary>Does it at once for the game itself, and for a script if the player agrees.</summary>
    /// <param name="question">In the player's language.</param>
    public static void Ask(string question, Action delete)
    {
        if (LuaOwner.Current is not { } script)
        {
            delete();
            return;
        }

        GameDialog.ShowConfirm(LocalizationManager.Label(script.Mod, question), isConfirmed =>
        {
            if (isConfirmed)
                delete();
        }, hasCancel: true);
    }
}
