/*
 * Shows the campaign's stages as a numbered list, adds new ones and displays the outcome of a
 * validation. A document change rebinds the rows from the stage list, while a selection change
 * only updates their marking. Rows come from a pool created in OnActivate, so that has to run
 * before BindL10n or any listener refreshes them. Validation runs on a button click, and its text
 * is cleared when the campaign or language changes.
 */
using System.Globalization;
using Avalonia.Controls;
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Sequence of the stages, and the result of the campaign's validation.</summary>
public sealed class HistoricalCampaignFlowUIComponent : HistoricalGameModeUIComponent
{
    /// <summary>
    /// The rows currently in use, in stage order, kept so that the selection can be updated without
    /// rebinding.
    /// </summary>
    private readonly List<StageRow> _rows = [];
    private UdocRowPool _stagePool = null!;

    public override void OnActivate()
    {
        _stagePool = new UdocRowPool(ctrl.GetTemplate("tpl-campaign-stage-item")!, (Panel)view.CampaignTimelineScrollList.Content!);
        view.AddCampaignStageButton.Click += (_, _) => AddStage();
        view.CampaignValidateButton.Click += (_, _) => ValidateCampaign();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Context.SelectionChanged, RefreshSelection);
        Listen(Context.DocumentChanged, RefreshRows);
        Listen(gameMode.CurCampaign, (_, _) => ForgetResult());
    }

    public override void OnDeactivate()
    {
        // The rows hold controls from the pool, so they are let go before the pool is disposed.
        _rows.Clear();
        _stagePool.Dispose();
        base.OnDeactivate();
    }

    public override void BindL10n()
    {
        view.AddCampaignStageButton.Content = $"+ {LocalizationManager.Get("CampaignStage")}";
        view.CampaignValidateButton.Content = LocalizationManager.Get("CampaignValidate");
        // The result is stored as finished text in the old language and can't be translated, so it
        // is cleared. The rows also hold localized text and are bound again.
        ForgetResult();
        RefreshRows();
    }

    /// <summary>Clears the validation result after a change of campaign or language.</summary>
    private void ForgetResult() => view.CampaignValidationStatusLabel.Text = view.CampaignValidationHintLabel.Text = "";

    private void RefreshRows()
    {
        List<CampaignStageDefinition> stages = Context.GetCampaignDocument().stages;
        // Reset, one Get per stage and End form one pass over the pool; End must follow the last
        // Get. Each row is bound again, because a pooled row may have shown another stage.
        _stagePool.Reset();
        _rows.Clear();
        for (int i = 0; i < stages.Count; i++)
        {
            StageRow row = _stagePool.Get(clone => new StageRow(clone, Context), out _);
            row.Bind(stages[i], i + 1, GetSummary(stages[i].data.objective));
            _rows.Add(row);
        }

        _stagePool.End();
        // Rows may now stand for different stages than before, so their marking has to be set
        // anew.
        RefreshSelection();
        view.CampaignTimelineSummaryLabel.Text = LocalizationManager.Format("CampaignStageCountFmt", stages.Count);
    }

    /// <summary>
    /// When no stage is selected, no row matches and all lose the marking.
    /// </summary>
    private void RefreshSelection() => _rows.ForEach(row => row.SetSelected(row.Stage == Context.SelectedStage));

    /// <summary>Text that names a stage's objective and its target.</summary>
    private string GetSummary(CampaignObjectiveData objective)
    {
        string name = HistoricalCampaignDisplayNameUtility.GetObjectiveName(objective.objectiveType);
        // This objective has no target, so its name is the whole summary.
        if (objective.objectiveType == CampaignObjectiveType.EliminateEnemyInitialForces)
            return name;

        CampaignDocument document = Context.GetCampaignDocument();
        // The target id is looked up among the reinforcements or the scene objects, depending on
        // the type. A target that isn't found gives null, and the summary then ends in the
        // localized "None".
        string? target = objective.objectiveType == CampaignObjectiveType.DestroyReinforcement
            ? CampaignDocumentUtility.FindReinforcement(document, objective.targetId)?.data.displayName
            : CampaignDocumentUtility.FindSceneObject(document, objective.targetId)?.data.displayName;
        return $"{name} · {target ?? LocalizationManager.Get("None")}";
    }

    private void AddStage()
    {
        CampaignDocument document = Context.GetCampaignDocument();
        // The number is chosen from the names in use and not from the stage count. With stages 1,
        // 2 and 3, deleting 2 leaves two stages, and counting would give 3 again, a name already
        // taken.
        int number = CampaignDocumentUtility.FreeNumber(document.stages.Select(static stage => stage.data.displayName), static number => LocalizationManager.Format("CampaignStageFmt", number));
        CampaignStageDefinition stage = CampaignDocumentUtility.CreateStage(number);
        // The stage is added before it is selected, so the selection refers to a stage that is in
        // the document.
        Context.Execute(new CampaignAddStageCommand(document, stage));
        Context.SelectStage(stage);
    }

    private void ValidateCampaign()
    {
        // The check covers the document and also whether the mode can enter play and why a team is
        // empty. The status shows the number of issues and the hint only the first: three issues
        // give a count of 3 and the text of issues[0].
        IReadOnlyList<string> issues = CampaignDocumentValidator.Validate(Context.GetCampaignDocument(), gameMode.CanEnterPlayerMode(), gameMode.GetEmptyTeamReason()).Issues;
        view.CampaignValidationStatusLabel.Text = issues.Count == 0 ? LocalizationManager.Get("CampaignReady") : LocalizationManager.Format("CampaignIssueCountFmt", issues.Count);
        view.CampaignValidationHintLabel.Text = issues.Count == 0 ? "" : issues[0];
    }

    private sealed class StageRow
    {
        private readonly Button _header;
        private readonly TextBlock _index, _name, _summary, _state;

        public StageRow(Control clone, HistoricalCampaignEditorContext context)
        {
            _header = clone.Part<Button>("stage-header");
            (_index, _name, _summary, _state) = (Find("stage-index"), Find("stage-name"), Find("stage-summary"), Find("stage-state"));
            // Stage is read at the time of the click, so a reused row selects the stage it was
            // last bound to.
            _header.Click += (_, _) => context.SelectStage(Stage);

            TextBlock Find(string name) => clone.Part<TextBlock>(name);
        }

        public CampaignStageDefinition Stage { get; private set; } = null!;

        public void Bind(CampaignStageDefinition stage, int number, string summary)
        {
            Stage = stage;
            // Pads to two digits regardless of culture: 3 becomes "03", and 12 stays "12".
            _index.Text = number.ToString("00", CultureInfo.InvariantCulture);
            (_name.Text, _summary.Text) = (stage.data.displayName, summary);
            _state.Text = LocalizationManager.Get(stage.data.enabled ? "On" : "Off");
        }

        public void SetSelected(bool isSelected) => _header.Classes.Set(SelectedClass, isSelected);
    }
}
