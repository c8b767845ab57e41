namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Puts the meshes of other parts into one part, where they stand, and removes those parts.</summary>
public sealed class VehicleDIYMergePlyformCommand : VehicleDIYBaseCommand
{
    /// <summary>A merged mesh has fewer corners than this.</summary>
    private const int CornerLimit = 65535;

    private readonly List<VehicleDIYPlyformMeshCommand> _meshCommands = [];
    private readonly List<VehicleDIYDeleteCommand> _deleteCommands = [];

    /// <param name="currentRule">Takes the others in.</param>
    public VehicleDIYMergePlyformCommand(DIYUserDefined.Rule currentRule, IEnumerable<DIYUserDefined.Rule> rules, VehicleDIYGameMode gameMode)
    {
        if (MeshOf(currentRule) is not { } target || DIYDataManager.Instance.GetData(currentRule.itemGuid) is not DIYPlyformData part ||
            !Matrix4x4.Invert(target.Transform.Matrix, out Matrix4x4 toTarget))
            return;

        var merged = new List<(DIYUserDefined.Rule Rule, PlyformMesh Mesh)>();
        int corners = target.Shape.Positions.Count;
        foreach (DIYUserDefined.Rule rule in rules)
        {
            // With a part that carries this one, this one would go too.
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
        _deleteCommands.Add(new VehicleDIYDeleteCommand(gameMode.GetRules(), [.. merged.Select(static other => other.Rule)]));
        foreach ((_, PlyformMesh mesh) in merged)
            target.Shape.Add(mesh.Shape, mesh.Transform.Matrix * toTarget);
        target.Refresh();
        change.MakeToSnapshot(gameMode);
        currentRule.SetCustomBuffer(part.SaveMesh(target.Shape));

        PlyformMesh? MeshOf(DIYUserDefined.Rule rule) => (gameMode.GetBinding(rule.ruleGuid)?.reference as DIYPlyformReference)?.plyformMesh;

        bool IsAbove(DIYUserDefined.Rule other)
        {
            DIYUserDefined.Rule? above = gameMode.GetRule(currentRule.parentRuleGuid);
            for (int left = gameMode.GetRules().Count; above is not null && above != other && left > 0; left--)
                above = gameMode.GetRule(above.parentRuleGuid);
            return above == other;
        }
    }

    /// <summary>So many parts were left out because the mesh would have become too large.</summary>
    public int SkippedCount { get; }

    /// <summary>False: there is nothing to execute.</summary>
    public bool HasMerged => _meshCommands.Count > 0;

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo)
    {
        _meshCommands.ForEach(command => command.OnExecute(gameMode, isReDo));
        _deleteCommands.ForEach(command => command.OnExecute(gameMode, isReDo));
    }

    public override void OnRollExecute(VehicleDIYGameMode gameMode)
    {
        _deleteCommands.ForEach(command => command.OnRollExecute(gameMode));
        _meshCommands.ForEach(command => command.OnRollExecute(gameMode));
    }

    public override void Dispose()
    {
        _meshCommands.Clear();
        _deleteCommands.Clear();
    }

    public override string GetName() => nameof(VehicleDIYMergePlyformCommand);
}
