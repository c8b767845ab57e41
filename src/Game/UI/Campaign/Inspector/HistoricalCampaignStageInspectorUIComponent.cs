/*
 * Builds the inspector rows of a campaign stage in order: general fields, objective, then the
 * actions for its start and completion. The objective's rows depend on its type, and the two
 * action lists are left to the action inspector on the same entity. Changes go through Edit, which
 * wraps them in a stage edit command, whereas deletion is a command of its own on the document.
 * Build stores the stage that the later handlers work on.
 */
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>The rows of a stage: its objective, and what happens when it begins and ends.</summary>
public sealed class HistoricalCampaignStageInspectorUIComponent : HistoricalCampaignInspectorModule
{
    private CampaignStageDefinition _stage = null!;

    public void Build(CampaignStageDefinition stage)
    {
        _stage = stage;
        Inspector.BeginSection(LocalizationManager.Get("CampaignStage"));
        Inspector.AddText("name", LocalizationManager.Get("name"), stage.data.displayName).onChanged = text => Edit(() => stage.data.displayName = text);
        Inspector.AddToggle("enabled", LocalizationManager.Get("On"), stage.data.enabled).onChanged = isOn => Edit(() => stage.data.enabled = isOn);
        // The index is cast to the completion type, so the names must follow the enum's numeric
        // values from 0.
        Framework.AddEnum("completion", LocalizationManager.Get("CampaignCompletion"), HistoricalCampaignDisplayNameUtility.GetCompletionNames(), (int)stage.data.completionType,
            index => Edit(() => stage.data.completionType = (CampaignStageCompletionType)index));
        Inspector.AddAction(LocalizationManager.Get("Delete"), Delete, danger: true);

        Inspector.BeginSection(LocalizationManager.Get("CampaignObjective"));
        AddObjective(stage.data.objective);

        // The same module builds both lists, one call after the other, so the start actions appear
        // above the completion actions.
        HistoricalCampaignActionInspectorUIComponent actions = Entity.Get<HistoricalCampaignActionInspectorUIComponent>()!;
        actions.Build(stage.startActions, LocalizationManager.Get("CampaignOnStart"));
        actions.Build(stage.completedActions, LocalizationManager.Get("CampaignOnComplete"));
    }

    private void AddObjective(CampaignObjectiveData objective)
    {
        Framework.AddEnum("objective type", LocalizationManager.Get("AmmoType"), HistoricalCampaignDisplayNameUtility.GetObjectiveNames(), (int)objective.objectiveType, OnObjectiveTypeChanged);
        // A type without a case here, such as EliminateEnemyInitialForces, shows only the type
        // row, because it needs no target.
        switch (objective.objectiveType)
        {
            case CampaignObjectiveType.ReachArea: AddPlace(CampaignSceneObjectType.TriggerArea); break;
            case CampaignObjectiveType.CapturePoint: AddPlace(CampaignSceneObjectType.ObjectivePoint); break;
            case CampaignObjectiveType.DestroyReinforcement:
                AddTarget(LocalizationManager.Get("CampaignReinforcement"), Framework.GetReinforcementName(objective.targetId), Framework.BuildReinforcementOptions());
                break;
        }

        void AddPlace(CampaignSceneObjectType type)
        {
            // The options are limited to the type that the objective needs, so a ReachArea
            // objective can only be pointed at trigger areas here.
            AddTarget(HistoricalCampaignDisplayNameUtility.GetSceneObjectName(type), Framework.GetSceneObjectName(objective.targetId), Framework.BuildSceneObjectOptions(type));
            Framework.AddTeamPicker("objective team", LocalizationManager.Get("Team"), objective.ownerTeam, team => Edit(() => _stage.data.objective.ownerTeam = team), includeAny: false);
        }

        // The handler writes through _stage and not through the objective parameter: if that data
        // is a value type, a change to the parameter would be lost with the copy.
        void AddTarget(string label, string current, (string Id, string Name)[] options) =>
            Framework.AddReferencePicker("objective target", label, current, options, id => Edit(() => _stage.data.objective.targetId = id));
    }

    /// <summary>Changes the objective's type, and selects the campaign's first suitable object as its target.</summary>
    private void OnObjectiveTypeChanged(int index) => Edit(() =>
    {
        // Type and target change inside one Edit, so they form a single step. The old target may
        // be of the wrong kind: going from ReachArea to CapturePoint replaces a trigger area's id
        // with that of the first objective point option. If there are no options, the fallback
        // pair supplies the target, so the old id doesn't remain.
        var type = (CampaignObjectiveType)index;
        _stage.data.objective.objectiveType = type;
        _stage.data.objective.targetId = (type switch
        {
            CampaignObjectiveType.ReachArea => Framework.BuildSceneObjectOptions(CampaignSceneObjectType.TriggerArea),
            CampaignObjectiveType.CapturePoint => Framework.BuildSceneObjectOptions(CampaignSceneObjectType.ObjectivePoint),
            CampaignObjectiveType.DestroyReinforcement => Framework.BuildReinforcementOptions(),
            _ => []
        }).FirstOrDefault(("", "")).Item1;
    });

    private void Edit(Action change) => Edit(new CampaignStageEditCommand(_stage), change);

    private void Delete()
    {
        CampaignDocument document = Context.GetCampaignDocument();
        // A campaign keeps at least one stage: with two stages, one can be deleted; with one, a
        // toast appears and nothing changes.
        if (document.stages.Count < 2)
        {
            ShowToast("CampaignNeedOneStage");
            return;
        }

        // Held in a local so that the command removes this stage even if clearing the selection
        // causes _stage to be set again. The selection is cleared first so that it doesn't refer
        // to a removed stage.
        CampaignStageDefinition stage = _stage;
        Context.ClearSelection();
        Context.Execute(new CampaignRemoveStageCommand(document, stage));
    }
}
