/*
 * Builds an inspector section with rows for each action in a stage's list, followed by a button
 * that adds another. The callbacks keep the list and action they were built with, so later clicks
 * work on those same objects. Adding and removing hand a command to Context.Execute, whereas field
 * changes go through Edit, which applies the change and then commits the command.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Inspector rows for the actions at the start and end of a stage.</summary>
public sealed class HistoricalCampaignActionInspectorUIComponent : HistoricalCampaignInspectorModule
{
    public void Build(List<CampaignStageActionDefinition> actions, string sectionName)
    {
        Inspector.BeginSection(sectionName);
        for (int i = 0; i < actions.Count; i++)
            BuildAction(actions, actions[i], i);
        InspectorButtonRow add = Inspector.AddButton($"add {sectionName}", LocalizationManager.Get("CampaignAction"), $"+ {LocalizationManager.Get("Add")}");
        add.onClicked = () => OpenActionMenu(actions, add.button);
        Inspector.EndSection();
    }

    /// <summary>
    /// The index only numbers the row, so index 0 reads "1."; removal passes the action itself and
    /// does not depend on its position.
    /// </summary>
    private void BuildAction(List<CampaignStageActionDefinition> actions, CampaignStageActionDefinition action, int index)
    {
        string name = HistoricalCampaignDisplayNameUtility.GetActionName(action.data.actionType);
        Inspector.AddButton($"action {index}", $"{index + 1}. {name}", LocalizationManager.Get("Remove")).onClicked = () => Context.Execute(new CampaignRemoveActionCommand(actions, action));
        if (action.data.actionType == CampaignStageActionType.ShowMessage)
        {
            // The command is constructed before Edit runs the change, so at that moment the action
            // still has its old message.
            Inspector.AddText($"message {index}", LocalizationManager.Get("CampaignMessage"), action.data.message).onChanged = text =>
                Edit(new CampaignActionEditCommand(action), () => action.data.message = text);
        }
        else
        {
            // Each type other than ShowMessage ends up here and is edited as a reference to a
            // reinforcement, so a new type with other data needs its own branch.
            Framework.AddReferencePicker($"reinforcement {index}", LocalizationManager.Get("CampaignReinforcement"), Framework.GetReinforcementName(action.data.targetId),
                Framework.BuildReinforcementOptions(), id => Edit(new CampaignActionEditCommand(action), () => action.data.targetId = id));
        }
    }

    private void OpenActionMenu(List<CampaignStageActionDefinition> actions, Control anchor)
    {
        // The reference pickers fill this same menu, so items from its last use must go first.
        ctrl.ContextMenu.Clear();
        ctrl.ContextMenu.AddHint(LocalizationManager.Get("CampaignAction"))
            .AddItem(HistoricalCampaignDisplayNameUtility.GetActionName(CampaignStageActionType.SpawnReinforcement), () => AddSpawnReinforcementAction(actions))
            .AddItem(HistoricalCampaignDisplayNameUtility.GetActionName(CampaignStageActionType.ShowMessage), () => Add(actions, CampaignDocumentUtility.CreateAction(CampaignStageActionType.ShowMessage)))
            .ShowBelow(anchor);
    }

    private void AddSpawnReinforcementAction(List<CampaignStageActionDefinition> actions)
    {
        // The pattern fails for a null or empty list and for a null first entry; then a toast
        // appears and no action is added.
        if (Context.GetCampaignDocument().reinforcements is not [{ } first, ..])
        {
            ShowToast("CampaignNeedObject");
            return;
        }

        CampaignStageActionDefinition action = CampaignDocumentUtility.CreateAction(CampaignStageActionType.SpawnReinforcement);
        // The first group is only the initial target; the picker in the action's row can change
        // it.
        action.data.targetId = first.groupId;
        Add(actions, action);
    }

    private void Add(List<CampaignStageActionDefinition> actions, CampaignStageActionDefinition action) => Context.Execute(new CampaignAddActionCommand(actions, action));
}
