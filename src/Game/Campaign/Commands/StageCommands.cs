namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Changes the completion type of a stage, and restores it on undo. Only the last stage may end the campaign.</summary>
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

/// <summary>Appends a stage. The previous last stage now leads to it.</summary>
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

/// <summary>Removes a stage. If the new last stage led on to it, that one now ends the campaign.</summary>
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
