namespace Vantrel.Core.GameMode.Campaign;

/// <summary>Validates a campaign and compiles it into a runtime plan.</summary>
public static class CampaignCompiler
{
    /// <param name="document">The campaign, which is not modified.</param>
    /// <param name="hasInitialForces">True if both sides have initial vehicles that can fight.</param>
    /// <param name="refusal">The reason why a side has no vehicle that can fight, if it is known.</param>
    public static CampaignCompileResult Compile(CampaignDocument? document, bool hasInitialForces, string? refusal = null)
    {
        if (document is null)
            GameLog.Error(LogModule.GameMode, "Campaign compile got no document");
        return new Run(CampaignDocumentUtility.Clone(document)).Compile(hasInitialForces, refusal);
    }

    private sealed class Run(CampaignDocument document)
    {
        private readonly CampaignValidationResult _result = new();
        private readonly Dictionary<string, int> _sceneObjectIndices = [], _groupIndices = [];
        private readonly List<CampaignSceneObjectPlan> _sceneObjects = [];

        /// <summary>Groups that the next objective may refer to: they have spawned, and have not been an objective since then.</summary>
        private readonly HashSet<int> _spawnedGroups = [];

        public CampaignCompileResult Compile(bool hasInitialForces, string? refusal)
        {
            if (!hasInitialForces)
                _result.AddIssue(refusal ?? LocalizationManager.Get("CampaignNeedForces"));

            foreach (CampaignSceneObjectDefinition sceneObject in document.sceneObjects)
            {
                if (!sceneObject.data.enabled)
                    continue;
                _sceneObjectIndices.Add(sceneObject.objectId, _sceneObjects.Count);
                _sceneObjects.Add(new CampaignSceneObjectPlan(_sceneObjects.Count, sceneObject.objectId, sceneObject.objectType, sceneObject.data));
            }

            CampaignForcePlan[] forces = [.. document.reinforcements.Select(CompileGroup)];
            CampaignStagePlan[] stages = CompileStages();
            return new CampaignCompileResult(_result, _result.IsValid ? new CampaignRuntimePlan([.. _sceneObjects], forces, stages) : null);
        }

        private static string Label(string name, string formatKey, int index) =>
            string.IsNullOrWhiteSpace(name) ? LocalizationManager.Format(formatKey, index + 1) : name;

        private static bool IsBattleTeam(TeamManager.Team team) => team is TeamManager.Team.red or TeamManager.Team.blue;

        private void AddIssue(string formatKey, params object[] values) => _result.AddIssue(LocalizationManager.Format(formatKey, values));

        private int FindSceneObject(string id, CampaignSceneObjectType type) =>
            _sceneObjectIndices.TryGetValue(id, out int index) && _sceneObjects[index].ObjectType == type ? index : -1;

        private CampaignForcePlan CompileGroup(CampaignForceGroupDefinition group, int index)
        {
            string label = Label(group.data.displayName, "CampaignReinforcementFmt", index);
            _groupIndices.Add(group.groupId, index);
            if (!IsBattleTeam(group.data.ownerTeam))
                AddIssue("CampaignIssueNoTeamFmt", label);
            int zone = FindSceneObject(group.data.spawnObjectId, CampaignSceneObjectType.SpawnZone);
            if (zone < 0)
                AddIssue("CampaignIssueNoSpawnFmt", label);
            if (group.vehicles.Count == 0)
                AddIssue("CampaignIssueNoVehiclesFmt", label);

            var vehicles = new List<CampaignVehiclePlan>();
            foreach (CampaignVehicleDefinition entry in group.vehicles)
            {
                if (VehicleInfoManager.Instance.GetVehicleInfoByGuid(entry.vehicleGuid, checkKey: true) is not { } vehicle)
                    AddIssue("CampaignIssueMissingVehicleFmt", label);
                else if (VehicleInfoManager.GetExclusionReason(vehicle) is { } hindrance)
                    _result.AddIssue(LocalizationManager.Label(vehicle.GetDisplayName(), LocalizationManager.Get(hindrance)));
                else
                    vehicles.Add(new CampaignVehiclePlan(vehicle, entry.count));
            }

            return new CampaignForcePlan(index, group.groupId, group.data, zone, [.. vehicles]);
        }

        private CampaignStagePlan[] CompileStages()
        {
            List<CampaignStageDefinition> enabled = document.stages.FindAll(static stage => stage.data.enabled);
            if (enabled.Count == 0)
                _result.AddIssue(LocalizationManager.Get("CampaignNeedOneStage"));

            var plans = new CampaignStagePlan[enabled.Count];
            bool hasEnded = false, hasEliminated = false;
            for (int i = 0; i < plans.Length; i++)
            {
                CampaignStageDefinition stage = enabled[i];
                string label = Label(stage.data.displayName, "CampaignStageFmt", i);
                if (hasEnded)
                    AddIssue("CampaignIssueUnreachableFmt", label);

                CampaignActionPlan[] startActions = CompileActions(stage.startActions, label, "CampaignOnStart");
                CampaignObjectivePlan objective = CompileObjective(stage.data.objective, label);
                if (objective.ObjectiveType == CampaignObjectiveType.EliminateEnemyInitialForces)
                {
                    if (hasEliminated)
                        AddIssue("CampaignIssueRepeatEliminateFmt", label);
                    hasEliminated = true;
                }

                CampaignActionPlan[] completedActions = CompileActions(stage.completedActions, label, "CampaignOnComplete");
                bool isLast = i == plans.Length - 1, goesOn = stage.data.completionType == CampaignStageCompletionType.NextStage;
                hasEnded |= !goesOn;
                if (goesOn && isLast)
                    AddIssue("CampaignIssueNoNextStageFmt", label);
                plans[i] = new CampaignStagePlan(stage.stageId, startActions, objective, completedActions, stage.data.completionType, goesOn && !isLast ? i + 1 : -1);
            }

            return plans;
        }

        private CampaignActionPlan[] CompileActions(List<CampaignStageActionDefinition> actions, string stageLabel, string listKey)
        {
            string label = $"{stageLabel} {LocalizationManager.Get(listKey)}";
            return [.. actions.Select((action, index) => CompileAction(action.data, label, index + 1))];
        }

        private CampaignActionPlan CompileAction(CampaignActionData action, string listLabel, int position)
        {
            int target = -1;
            if (action.actionType == CampaignStageActionType.ShowMessage)
            {
                if (string.IsNullOrWhiteSpace(action.message))
                    AddIssue("CampaignIssueActionNoMessageFmt", listLabel, position);
            }
            else if (_groupIndices.TryGetValue(action.targetId, out int group))
            {
                target = group;
                _spawnedGroups.Add(group);
            }
            else
            {
                AddIssue("CampaignIssueActionMissingRefFmt", listLabel, position);
            }

            return new CampaignActionPlan(action.actionType, target, action.message);
        }

        private CampaignObjectivePlan CompileObjective(CampaignObjectiveData objective, string stageLabel)
        {
            int target = objective.objectiveType switch
            {
                CampaignObjectiveType.DestroyReinforcement => CompileGroupTarget(objective, stageLabel),
                CampaignObjectiveType.ReachArea => CompilePlaceTarget(objective, stageLabel, CampaignSceneObjectType.TriggerArea, "CampaignTriggerArea"),
                CampaignObjectiveType.CapturePoint => CompilePlaceTarget(objective, stageLabel, CampaignSceneObjectType.ObjectivePoint, "CampaignObjectivePoint"),
                _ => -1
            };
            return new CampaignObjectivePlan(objective.objectiveType, target, objective.ownerTeam);
        }

        /// <summary>
        /// Finds the group of an objective. A group that was an objective must spawn again before it can be an
        /// objective once more.
        /// </summary>
        private int CompileGroupTarget(CampaignObjectiveData objective, string stageLabel)
        {
            if (!_groupIndices.TryGetValue(objective.targetId, out int group))
            {
                AddIssue("CampaignIssueMissingReinforcementFmt", stageLabel);
                return -1;
            }

            if (!_spawnedGroups.Remove(group))
                AddIssue("CampaignIssueSpawnOrderFmt", stageLabel);
            return group;
        }

        private int CompilePlaceTarget(CampaignObjectiveData objective, string stageLabel, CampaignSceneObjectType type, string typeKey)
        {
            int objectIndex = FindSceneObject(objective.targetId, type);
            if (objectIndex < 0)
                AddIssue("CampaignIssueMissingTargetFmt", stageLabel, LocalizationManager.Get(typeKey));
            if (!IsBattleTeam(objective.ownerTeam))
                AddIssue("CampaignIssueObjectiveNoTeamFmt", stageLabel);
            return objectIndex;
        }
    }
}
