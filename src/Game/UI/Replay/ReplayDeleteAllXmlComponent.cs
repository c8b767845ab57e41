using Vantrel.Core.Replay;

namespace Vantrel.Core;

/// <summary>Deletes every replay, if the player is sure.</summary>
public sealed class ReplayDeleteAllXmlComponent : ReplayXmlComponent
{
    public override void OnActivate() => view.DeleteAllButton.Click += static (_, _) =>
        GameDialog.ShowConfirm(LocalizationManager.Get("DeleteAllReplaysPrompt"), static isConfirmed =>
        {
            if (!isConfirmed)
                return;

            ReplayRecordManager.DeleteAllReplays();
            VtrEventManager.FastDispatchEvent<DeleteReplayFileEvent>();
        }, hasCancel: true);

    public override void BindL10n() => view.DeleteAllButton.Content = LocalizationManager.Get("DeleteAll");
}
