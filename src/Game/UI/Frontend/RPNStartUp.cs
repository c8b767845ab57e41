namespace Vantrel.Core;

/// <summary>The start-up object of the entry scene. There is nobody to log in with, so it goes on at once.</summary>
public sealed class RPNStartUp : AbstractStartUp
{
    protected override void OnAsyncStart() => VtrEventManager.FastDispatchEvent<LoginSkipEvent>();

    protected override void OnLoadRuntimeFailed(string reason) => GameDialog.ShowConfirm(reason, _ => OnAsyncStart(), hasCancel: false);
}
