namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Records a modelling step: create the command, change the mesh, call <see cref="MakeToSnapshot"/>, and execute it.</summary>
public sealed class VehicleDIYPlyformMeshOperationCommand(PlyformMesh mesh) : VehicleDIYBaseCommand
{
    private readonly MeshSnapshot _from = new(mesh.Shape);
    private PlyformMesh? _mesh = mesh;
    private MeshSnapshot? _to;

    public override bool ChangesNothing => _to?.ContentEquals(_from) ?? false;

    /// <summary>Restores the mesh instead of executing the command.</summary>
    public void Revert() => _from.ApplyTo(_mesh!);

    public void MakeToSnapshot() => _to = new MeshSnapshot(_mesh!.Shape);

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            Apply(gameMode, _to!);
    }

    public override void OnRollExecute(VehicleDIYGameMode gameMode) => Apply(gameMode, _from);
    public override void Dispose() => _mesh = null;
    public override string GetName() => nameof(VehicleDIYPlyformMeshOperationCommand);

    private void Apply(VehicleDIYGameMode gameMode, MeshSnapshot snapshot)
    {
        if (!_mesh.Exists())
            return;

        snapshot.ApplyTo(_mesh);
        gameMode.Plyform.RefreshSelection();
    }
}
