namespace Frontend.Runtime.Impl.GameImpl.Helper;

/// <summary>Tells the player what is the matter when there is nobody to play with.</summary>
public static class ServerHints
{
    /// <summary>How to name a server.</summary>
    public static void ShowNoServer() => GameDialog.ShowConfirm(LocalizationManager.Get("NoServerYet"), onCompleted: null, hasCancel: false);

    public static void ShowNoAnswer(string server) =>
        GameDialog.ShowConfirm(string.Format(LocalizationManager.Get("ServerDoesNotAnswer"), server), onCompleted: null, hasCancel: false);
}
