namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Moves some faces of a part into a new part.</summary>
public sealed class VehicleDIYSplitPlyformCommand : VehicleDIYBaseCommand
{
    private readonly DIYUserDefined.Rule _newRule;
    private readonly VehicleDIYPlyformMeshCommand _meshCommand;

    /// <summary>Removes the faces from the mesh at once. Executing the command then adds the new part.</summary>
    public VehicleDIYSplitPlyformCommand(VehicleDIYGameMode gameMode, DIYUserDefined.Rule oldRule, PlyformMesh selectedMesh, IReadOnlyCollection<PolyFace> selectedFaces)
    {
        var part = (DIYPlyformData)DIYDataManager.Instance.GetData(oldRule.itemGuid)!;
        _meshCommand = new VehicleDIYPlyformMeshCommand(gameMode, oldRule.ruleGuid);

        var piece = new PolyMesh();
        piece.Add(selectedMesh.Shape, Matrix4x4.Identity);
        HashSet<PolyFace> moved = [.. selectedFaces];
        piece.Delete([.. piece.Faces.Zip(selectedMesh.Shape.Faces).Where(pair => !moved.Contains(pair.Second)).Select(static pair => pair.First)]);
        _newRule = oldRule.GetDeepCopied();
        (_newRule.ruleGuid, _newRule.isMain) = (NewGuid(), false);
        _newRule.SetCustomBuffer(part.SaveMesh(piece));

        selectedMesh.Shape.Delete(moved);
        selectedMesh.Refresh();
        _meshCommand.MakeToSnapshot(gameMode);
        oldRule.SetCustomBuffer(part.SaveMesh(selectedMesh.Shape));
    }

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo)
    {
        _meshCommand.OnExecute(gameMode, isReDo);
        gameMode.RunEdit(GetName(), () => Add(gameMode, [_newRule]));
    }

    public override void OnRollExecute(VehicleDIYGameMode gameMode)
    {
        _meshCommand.OnRollExecute(gameMode);
        gameMode.RunEdit(GetName(), () => Remove(gameMode, [_newRule]));
    }

    public override void Dispose()
    {
    }

    public override string GetName() => nameof(VehicleDIYSplitPlyformCommand);
}
