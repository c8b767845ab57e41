namespace Frontend.Runtime.Impl.GameImpl.Helper;

/// <summary>Tells the player what is the matter when there is nobody to play with.</summary>
public static class ServerHints
{
    public static void ShowNoAnswer(string server) =>
        GameDialog.Tell(LocalizationManager.Format("ServerDoesNotAnswer", server));
}
