namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>
/// The mesh of a part before and after a command on whole parts. It finds the part by its GUID, also
/// after a rebuild. Later modelling is undone and redone together with this command.
/// </summary>
public sealed class VehicleDIYPlyformMeshCommand : VehicleDIYBaseCommand
{
    private readonly string _ruleGuid;
    private MeshSnapshot _from;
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
            _from = Exchange(gameMode, _to!) ?? _from;
    }

    public override void OnRollExecute(VehicleDIYGameMode gameMode) => _to = Exchange(gameMode, _from) ?? _to;

    public override void Dispose()
    {
    }

    public override string GetName() => nameof(VehicleDIYPlyformMeshOperationCommand);

    /// <returns>The previous mesh, or null if the part is not in the scene.</returns>
    private MeshSnapshot? Exchange(VehicleDIYGameMode gameMode, MeshSnapshot snapshot)
    {
        MeshSnapshot? before = null;
        if (GetMesh(gameMode) is { } mesh && mesh.Exists())
        {
            before = new MeshSnapshot(mesh.Shape);
            snapshot.ApplyTo(mesh);
        }

        if (gameMode.GetRule(_ruleGuid) is { } rule && DIYDataManager.Instance.GetData(rule.itemGuid) is DIYPlyformData part)
            rule.SetCustomBuffer(part.SaveMesh(snapshot.ToMesh()));
        return before;
    }
}
