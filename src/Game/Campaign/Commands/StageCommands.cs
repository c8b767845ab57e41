namespace Vantrel.Core.GameMode.Campaign;

/// <summary>
/// An undoable change of a stage's completion type. Needed when stages are added or removed, since only the last one may end the campaign.
/// </summary>
internal struct StageRetarget
{
    private CampaignStageDefinition? _stage;
    private CampaignStageCompletionType _completionType;

    public void Apply(CampaignStageDefinition stage, CampaignStageCompletionType completionType)
    {
        (_stage, _completionType) = (stage, stage.data.completionType);
        stage.data.completionType = completionType;
    }

    public void Undo()
    {
        _stage?.data.completionType = _completionType;
        _stage = null;
    }
}

/// <summary>Appends a stage. The stage that was last before now leads to the new one.</summary>
public sealed class CampaignAddStageCommand(CampaignDocument document, CampaignStageDefinition stage) : HistoricalCampaignBaseCommand
{
    private StageRetarget _retarget;

    public override void OnExecute(HistoricalGameMode gameMode, bool isReDo)
    {
        _retarget = default;
        if (document.stages is [.., { data.completionType: not CampaignStageCompletionType.NextStage } last])
            _retarget.Apply(last, CampaignStageCompletionType.NextStage);
        document.stages.Add(stage);
    }

    public override void OnRollExecute(HistoricalGameMode gameMode)
    {
        document.stages.Remove(stage);
        _retarget.Undo();
    }
}

/// <summary>Removes a stage. If the remaining last stage led to the removed one, it now ends the campaign.</summary>
public sealed class CampaignRemoveStageCommand(CampaignDocument document, CampaignStageDefinition stage)
    : CampaignRemoveItemCommand<CampaignStageDefinition>(document.stages, stage)
{
    private StageRetarget _retarget;

    protected override void OnItemRemoved()
    {
        _retarget = default;
        if (document.stages is [.., { data.completionType: CampaignStageCompletionType.NextStage } last])
            _retarget.Apply(last, CampaignStageCompletionType.Victory);
    }

    protected override void OnItemReturning() => _retarget.Undo();
}
