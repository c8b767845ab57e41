/*
 * Asks for confirmation, then deletes the replays and dispatches DeleteReplayFileEvent, on which
 * the replay list rebuilds its rows.
 */
using Vantrel.Core.Replay;

namespace Vantrel.Core;

/// <summary>Button that deletes all replays, after confirmation.</summary>
public sealed class ReplayDeleteAllXmlComponent : ReplayXmlComponent
{
    public override void OnActivate() => view.DeleteAllButton.Click += (_, _) =>
        GameDialog.Ask(LocalizationManager.Get("DeleteAllReplaysPrompt"), static () =>
        {
            // Deletion comes first, because the list reads the files again when the event arrives.
            ReplayRecordManager.DeleteAllReplays();
            VtrEventManager.FastDispatchEvent<DeleteReplayFileEvent>();
        }, AliveToken);

    public override void BindL10n() => view.DeleteAllButton.Content = LocalizationManager.Get("DeleteAll");
}
