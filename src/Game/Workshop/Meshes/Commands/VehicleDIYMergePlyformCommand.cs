namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>
/// Merges the meshes of other parts into one part, and removes the other parts. Their children stay where they are.
/// </summary>
public sealed class VehicleDIYMergePlyformCommand : VehicleDIYBaseCommand
{
    /// <summary>A merged mesh has fewer corners than this.</summary>
    private const int CornerLimit = 65535;

    private readonly List<VehicleDIYPlyformMeshCommand> _meshCommands = [];
    private readonly List<VehicleDIYDeleteCommand> _deleteCommands = [];
    private VehicleDIYParameterCommand? _carried;

    /// <param name="currentRule">The part that receives the other meshes.</param>
    public VehicleDIYMergePlyformCommand(DIYUserDefined.Rule currentRule, IEnumerable<DIYUserDefined.Rule> rules, VehicleDIYGameMode gameMode)
    {
        if (MeshOf(currentRule) is not { } target || DIYDataManager.Instance.GetData(currentRule.itemGuid) is not DIYPlyformData part ||
            !Matrix4x4.Invert(target.Transform.Matrix, out Matrix4x4 toTarget))
            return;

        var merged = new List<(DIYUserDefined.Rule Rule, PlyformMesh Mesh)>();
        int corners = target.Shape.Positions.Count;
        foreach (DIYUserDefined.Rule rule in rules)
        {
            // Skip ancestors of the current part, or it would be attached to itself.
            if (MeshOf(rule) is not { } mesh || rule == currentRule || IsAbove(rule))
                continue;

            int count = mesh.Shape.Positions.Count;
            if (corners + count >= CornerLimit)
            {
                SkippedCount++;
                continue;
            }

            merged.Add((rule, mesh));
            corners += count;
        }

        if (merged.Count == 0)
            return;

        var change = new VehicleDIYPlyformMeshCommand(gameMode, currentRule.ruleGuid);
        _meshCommands.Add(change);
        _carried = ReparentTo(gameMode, currentRule, [.. merged.Select(static other => other.Rule)]);
        _deleteCommands.Add(new VehicleDIYDeleteCommand(gameMode.GetRules(), [.. merged.Select(static other => other.Rule)]));
        foreach ((_, PlyformMesh mesh) in merged)
            target.Shape.Add(mesh.Shape, mesh.Transform.Matrix * toTarget);
        target.Refresh();
        change.MakeToSnapshot(gameMode);
        currentRule.SetCustomBuffer(part.SaveMesh(target.Shape));

        // Leave out parts whose mesh could not be read, since their data would be lost.
        PlyformMesh? MeshOf(DIYUserDefined.Rule rule) => gameMode.GetBinding(rule.ruleGuid)?.reference is DIYPlyformReference { HasUnreadableMesh: false } body ? body.plyformMesh : null;

        bool IsAbove(DIYUserDefined.Rule other)
        {
            DIYUserDefined.Rule? above = gameMode.GetRule(currentRule.parentRuleGuid);
            for (int left = gameMode.GetRules().Count; above is not null && above != other && left > 0; left--)
                above = gameMode.GetRule(above.parentRuleGuid);
            return above == other;
        }
    }

    /// <summary>Number of parts that were left out because the mesh would have become too large.</summary>
    public int SkippedCount { get; }

    /// <summary>Whether any mesh was merged. If not, there is nothing to execute.</summary>
    public bool HasMerged => _meshCommands.Count > 0;

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo)
    {
        _carried?.OnExecute(gameMode, isReDo);
        _meshCommands.ForEach(command => command.OnExecute(gameMode, isReDo));
        _deleteCommands.ForEach(command => command.OnExecute(gameMode, isReDo));
    }

    public override void OnRollExecute(VehicleDIYGameMode gameMode)
    {
        _carried?.OnRollExecute(gameMode);
        _deleteCommands.ForEach(command => command.OnRollExecute(gameMode));
        _meshCommands.ForEach(command => command.OnRollExecute(gameMode));
    }

    public override void Dispose()
    {
        _meshCommands.Clear();
        _deleteCommands.Clear();
        _carried = null;
    }

    public override string GetName() => nameof(VehicleDIYMergePlyformCommand);

    /// <summary>Attaches the children of other parts to one part or its parent, without moving them.</summary>
    private static VehicleDIYParameterCommand ReparentTo(VehicleDIYGameMode gameMode, DIYUserDefined.Rule carrier, DIYUserDefined.Rule[] others)
    {
        HashSet<string> gone = [.. others.Select(static rule => rule.ruleGuid)];
        DIYUserDefined.Rule[] carried = [.. gameMode.GetRules().Where(rule => gone.Contains(rule.parentRuleGuid) && !gone.Contains(rule.ruleGuid))];
        var change = new VehicleDIYParameterCommand(carried);
        DIYRuntimeBindingData binding = gameMode.GetBinding(carrier.ruleGuid)!;

        // If the part has no slot, its parent's slot is used.
        (string parent, int index, Transform? slot) = binding.runtimeSlotInfos is [var first, ..]
            ? (carrier.ruleGuid, 0, first.slotTransform)
            : (carrier.parentRuleGuid, carrier.targetSlotIndex, binding.attachedSlot);
        foreach (DIYUserDefined.Rule rule in carried)
        {
            (rule.parentRuleGuid, rule.targetSlotIndex) = (parent, index);
            if (gameMode.GetBinding(rule.ruleGuid) is not { hasInstanceObject: true, instanceObject.Transform: var place })
                continue;

            place.SetParent(slot);
            (rule.deltaPos, rule.localEulerAngles, rule.scaleSize) = (new SerializeVector3(place.LocalPosition), new SerializeVector3(place.LocalAngles), new SerializeVector3(place.LocalScale));
        }

        change.RefreshTargetProperties();
        return change;
    }
}
