/*
 * Holds what the editor's panels share and passes their edits to the command history of the game
 * mode. An edit goes through Execute or Commit, and the game mode's OnCommandsChanged event then
 * leads back to OnCommandsChanged here, which drops a selection that no longer exists and raises
 * DocumentChanged. The campaign itself stays in the game mode and can be replaced as a whole,
 * which clears the selection. Dispose ends both subscriptions to the game mode.
 */
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Shared state of the campaign editor's panels: the campaign, the selection, and the undo history.</summary>
public sealed class HistoricalCampaignEditorContext : ICampaignDocumentProvider, IDisposable
{
    public HistoricalCampaignEditorContext(HistoricalGameMode gameMode)
    {
        // Must come first, as GetCampaignDocument reads it below.
        GameMode = gameMode;
        ReinforcementEditor = new CampaignReinforcementEditor(this);
        // Set without ViewModeChanged, so panels must read the first value themselves.
        IsAdvancedView = !CampaignDocumentUtility.IsDefaultDocument(GetCampaignDocument());
        gameMode.CurCampaign.OnValueChanged += OnCampaignChanged;
        gameMode.OnCommandsChanged.AddListener(OnCommandsChanged);
    }

    public StableEvent SelectionChanged { get; } = new();

    /// <summary>Raised when panels must rebuild their content.</summary>
    public StableEvent DocumentChanged { get; } = new();

    /// <summary>Raised during a drag, or after an edit without effect, when panels only need to update values.</summary>
    public StableEvent DocumentRepainted { get; } = new();

    public StableEvent ViewModeChanged { get; } = new();

    public HistoricalGameMode GameMode { get; }
    public CampaignReinforcementEditor ReinforcementEditor { get; }

    // At most one of these is not null.
    public CampaignSceneObjectDefinition? SelectedSceneObject { get; private set; }
    public CampaignForceGroupDefinition? SelectedForceGroup { get; private set; }
    public CampaignStageDefinition? SelectedStage { get; private set; }

    /// <summary>Whether the full editor is open, instead of only the initial forces.</summary>
    public bool IsAdvancedView { get; private set; }

    public bool CanUndo => GameMode.GetCommands().ExecutedCommands.Count > 0;
    public bool CanRedo => GameMode.GetCommands().RolledCommands.Count > 0;

    /// <summary>
    /// Reads the current campaign on each call. A reference kept by a caller goes out of date when
    /// another campaign is loaded.
    /// </summary>
    public CampaignDocument GetCampaignDocument() => GameMode.CurCampaign.Get();

    public void Execute(HistoricalCampaignBaseCommand command) => GameMode.ExecuteCommand(command);

    /// <summary>Completes an edit. Without a change, no undo step is added.</summary>
    public void Commit(CampaignFieldEditCommand command)
    {
        // The caller has already written the new values to the document. They must be captured
        // before HasChanged can compare them with the old ones.
        command.CaptureResult();
        if (command.HasChanged())
            Execute(command);
        else
            NotifyDocumentRepainted();
    }

    public void Undo() => GameMode.RollCommand();
    public void Redo() => GameMode.ReDoCommand();

    /// <summary>
    /// Null clears the whole selection, including a selected group or stage.
    /// </summary>
    public void SelectSceneObject(CampaignSceneObjectDefinition? item) => Select(item, null, null);
    public void SelectForceGroup(CampaignForceGroupDefinition? item) => Select(null, item, null);
    public void SelectStage(CampaignStageDefinition? item) => Select(null, null, item);
    public void ClearSelection() => Select(null, null, null);
    public void RaiseSelectionChanged() => SelectionChanged.Invoke();

    /// <returns>False if the campaign does not contain the object.</returns>
    public bool RemoveSceneObject(CampaignSceneObjectDefinition? definition)
    {
        CampaignDocument document = GetCampaignDocument();
        // Checked first, so that an object that is already gone adds no undo step. The selection
        // is not cleared here but in OnCommandsChanged.
        if (definition is null || !document.sceneObjects.Contains(definition))
            return false;

        Execute(new CampaignRemoveSceneObjectCommand(document, definition));
        return true;
    }

    /// <inheritdoc cref="RemoveSceneObject"/>
    public bool RemoveReinforcement(CampaignForceGroupDefinition? group)
    {
        CampaignDocument document = GetCampaignDocument();
        if (group is null || !document.reinforcements.Contains(group))
            return false;

        Execute(new CampaignRemoveReinforcementCommand(document, group));
        return true;
    }

    public void NotifyDocumentChanged() => DocumentChanged.Invoke();
    public void NotifyDocumentRepainted() => DocumentRepainted.Invoke();

    public void SetAdvancedView(bool advanced)
    {
        // Panels rebuild on ViewModeChanged, so it is raised only for a real change.
        if (advanced == IsAdvancedView)
            return;

        IsAdvancedView = advanced;
        ViewModeChanged.Invoke();
    }

    /// <summary>
    /// Clears the selection without Select, so that no SelectionChanged reaches panels while the
    /// screen closes.
    /// </summary>
    public void Dispose()
    {
        GameMode.CurCampaign.OnValueChanged -= OnCampaignChanged;
        GameMode.OnCommandsChanged.RemoveListener(OnCommandsChanged);
        (SelectedSceneObject, SelectedForceGroup, SelectedStage) = (null, null, null);
    }

    private void Select(CampaignSceneObjectDefinition? sceneObject, CampaignForceGroupDefinition? group, CampaignStageDefinition? stage)
    {
        (SelectedSceneObject, SelectedForceGroup, SelectedStage) = (sceneObject, group, stage);
        // Raised after all three are set, so listeners never see two kinds selected at once. It is
        // raised even if the selection is the same as before.
        RaiseSelectionChanged();
    }

    private void OnCampaignChanged(CampaignDocument before, CampaignDocument now)
    {
        // The selected item belongs to the previous campaign.
        ClearSelection();
        // A default campaign leaves the view as it is; it does not switch back to the simple one.
        if (!CampaignDocumentUtility.IsDefaultDocument(now))
            SetAdvancedView(true);
    }

    private void OnCommandsChanged(bool documentChanged)
    {
        if (!documentChanged)
            return;

        // Comes before DocumentChanged, so that panels do not rebuild for a removed item. For
        // example, undoing a placement removes the object that was selected by it.
        if (IsSelectionGone(GetCampaignDocument()))
            ClearSelection();
        NotifyDocumentChanged();
    }

    /// <summary>
    /// Tests the one kind that is selected. With no selection the last line gives false, so nothing
    /// is cleared.
    /// </summary>
    private bool IsSelectionGone(CampaignDocument document) =>
        SelectedSceneObject is { } sceneObject ? !document.sceneObjects.Contains(sceneObject) :
        SelectedForceGroup is { } group ? !document.reinforcements.Contains(group) :
        SelectedStage is { } stage && !document.stages.Contains(stage);
}
