/*
 * Undoable commands that add an item to a list or remove one from it. Two generic bases do the
 * list work, and the simplest commands only choose the list. Removing a scene object or a
 * reinforcement group also empties the IDs that point to it, through hooks that the removal base
 * calls after the removal and before the return. Commands hold on to the lists and objects they
 * touched, so undo relies on later commands having been undone first.
 */
using VehiclePreset = Vantrel.Core.CommonData.HistoricalPreset.VehiclePreset;

namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Appends an item to a list.</summary>
public abstract class CampaignAddItemCommand<T>(List<T> list, T item) : HistoricalCampaignBaseCommand where T : class
{
    public override void OnExecute(HistoricalGameMode gameMode, bool isReDo) => list.Add(item);
    /// <summary>
    /// Works by item, not by index, so it needs no state from the execution.
    /// </summary>
    public override void OnRollExecute(HistoricalGameMode gameMode) => list.Remove(item);
}

/// <summary>Removes an item from a list. Undo restores it at its old index.</summary>
public abstract class CampaignRemoveItemCommand<T>(List<T> list, T item) : HistoricalCampaignBaseCommand where T : class
{
    /// <summary>
    /// Index at the last execution. Below 0 means that the item was not in the list, so undo must
    /// not insert it.
    /// </summary>
    private int _index = -1;

    protected T Item => item;

    public override void OnExecute(HistoricalGameMode gameMode, bool isReDo)
    {
        // Searched anew at each redo, so the index fits the list as it is then.
        _index = list.IndexOf(item);
        // Without a removal the hook is skipped too, so references to the item stay as they are.
        if (_index < 0)
            return;

        list.RemoveAt(_index);
        OnItemRemoved();
    }

    public override void OnRollExecute(HistoricalGameMode gameMode)
    {
        if (_index < 0)
            return;

        OnItemReturning();
        // The limit keeps the insertion valid if the list has become shorter: with index 3 and two
        // items left, the item goes to index 2, the end.
        list.Insert(Math.Min(_index, list.Count), item);
    }

    /// <summary>Called after the removal, to adapt other parts of the campaign.</summary>
    protected virtual void OnItemRemoved() { }

    /// <summary>Called before the item returns, to restore the other parts of the campaign.</summary>
    protected virtual void OnItemReturning() { }
}

public sealed class CampaignAddSceneObjectCommand(CampaignDocument document, CampaignSceneObjectDefinition definition)
    : CampaignAddItemCommand<CampaignSceneObjectDefinition>(document.sceneObjects, definition);

public sealed class CampaignAddReinforcementCommand(CampaignDocument document, CampaignForceGroupDefinition group)
    : CampaignAddItemCommand<CampaignForceGroupDefinition>(document.reinforcements, group);

/// <param name="actions">Actions at the start of a stage, or at its end.</param>
/// <param name="action">The new action.</param>
public sealed class CampaignAddActionCommand(List<CampaignStageActionDefinition> actions, CampaignStageActionDefinition action)
    : CampaignAddItemCommand<CampaignStageActionDefinition>(actions, action);

public sealed class CampaignRemoveActionCommand(List<CampaignStageActionDefinition> actions, CampaignStageActionDefinition action)
    : CampaignRemoveItemCommand<CampaignStageActionDefinition>(actions, action);

public sealed class CampaignRemoveVehicleCommand(CampaignForceGroupDefinition group, CampaignVehicleDefinition vehicle)
    : CampaignRemoveItemCommand<CampaignVehicleDefinition>(group.vehicles, vehicle);

public sealed class CampaignRemoveInitialVehicleCommand(List<VehiclePreset> initialVehicles, VehiclePreset vehicle)
    : CampaignRemoveItemCommand<VehiclePreset>(initialVehicles, vehicle)
{
    /// <summary>
    /// The list holds vehicles of the initial forces, which are not part of the document.
    /// </summary>
    public override bool AffectsCampaignDocument() => false;
}

/// <summary>Removes a scene object, and clears the references of groups and objectives to it.</summary>
public sealed class CampaignRemoveSceneObjectCommand(CampaignDocument document, CampaignSceneObjectDefinition definition)
    : CampaignRemoveItemCommand<CampaignSceneObjectDefinition>(document.sceneObjects, definition)
{
    /// <summary>
    /// The parts whose references were cleared by the last execution. Undo needs them, since an
    /// emptied ID no longer tells what it pointed to.
    /// </summary>
    private List<CampaignForceGroupDefinition> _clearedSpawnGroups = [];
    private List<CampaignStageDefinition> _clearedObjectiveStages = [];

    protected override void OnItemRemoved()
    {
        _clearedSpawnGroups = document.reinforcements.FindAll(group => group.data.spawnObjectId == Item.objectId);
        // The type is checked because the target ID of a DestroyReinforcement objective names a
        // group, not a scene object.
        _clearedObjectiveStages = document.stages.FindAll(stage => stage.data.objective.targetId == Item.objectId &&
            stage.data.objective.objectiveType is CampaignObjectiveType.ReachArea or CampaignObjectiveType.CapturePoint);
        RetargetReferences("");
    }

    protected override void OnItemReturning() => RetargetReferences(Item.objectId);

    private void RetargetReferences(string id)
    {
        // Writes only to the parts found at the removal, so a group that had no zone before does
        // not get one on undo.
        _clearedSpawnGroups.ForEach(group => group.data.spawnObjectId = id);
        _clearedObjectiveStages.ForEach(stage => stage.data.objective.targetId = id);
    }
}

/// <summary>Removes a group, and clears the references of objectives and actions to it.</summary>
public sealed class CampaignRemoveReinforcementCommand(CampaignDocument document, CampaignForceGroupDefinition group)
    : CampaignRemoveItemCommand<CampaignForceGroupDefinition>(document.reinforcements, group)
{
    private List<CampaignStageDefinition> _clearedObjectiveStages = [];
    private List<CampaignStageActionDefinition> _clearedActions = [];

    protected override void OnItemRemoved()
    {
        _clearedObjectiveStages = document.stages.FindAll(stage =>
            stage.data.objective.objectiveType == CampaignObjectiveType.DestroyReinforcement && stage.data.objective.targetId == Item.groupId);
        // Collected into a list before the IDs are cleared. A query evaluated later would find
        // nothing, since the target IDs no longer match. Actions at the start and at the end of
        // stages are both covered.
        _clearedActions = [.. document.stages.SelectMany(static stage => stage.startActions.Concat(stage.completedActions))
            .Where(action => action.data.actionType == CampaignStageActionType.SpawnReinforcement && action.data.targetId == Item.groupId)];
        Refer("");
    }

    protected override void OnItemReturning() => Refer(Item.groupId);

    private void Refer(string id)
    {
        _clearedObjectiveStages.ForEach(stage => stage.data.objective.targetId = id);
        _clearedActions.ForEach(action => action.data.targetId = id);
    }
}
