namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>The mesh of a part before and after a change of whole parts. It finds the part by its GUID, however often the vehicle has been built anew.</summary>
public sealed class VehicleDIYPlyformMeshCommand : VehicleDIYBaseCommand
{
    private readonly string _ruleGuid;
    private readonly MeshSnapshot _from;
    private MeshSnapshot? _to;

    public VehicleDIYPlyformMeshCommand(VehicleDIYGameMode gameMode, string ruleGuid)
    {
        _ruleGuid = ruleGuid;
        _from = new MeshSnapshot(GetMesh(gameMode)!.Shape);
    }

    public PlyformMesh? GetMesh(VehicleDIYGameMode gameMode) => (gameMode.GetBinding(_ruleGuid)?.reference as DIYPlyformReference)?.plyformMesh;

    public void MakeToSnapshot(VehicleDIYGameMode gameMode) => _to = new MeshSnapshot(GetMesh(gameMode)!.Shape);

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            ApplySnapshot(gameMode, _to!);
    }

    public override void OnRollExecute(VehicleDIYGameMode gameMode) => ApplySnapshot(gameMode, _from);

    public override void Dispose()
    {
    }

    public override string GetName() => nameof(VehicleDIYPlyformMeshOperationCommand);

    private void ApplySnapshot(VehicleDIYGameMode gameMode, MeshSnapshot snapshot)
    {
        if (GetMesh(gameMode) is { } mesh && mesh.IsAlive())
            snapshot.ApplyTo(mesh);
        if (gameMode.GetRule(_ruleGuid) is { } rule && DIYDataManager.Instance.GetData(rule.itemGuid) is DIYPlyformData part)
            rule.SetCustomBuffer(part.SaveMesh(snapshot.ToMesh()));
    }
}
