namespace Vantrel.Core.GameMode.VehicleDIY;

/// <summary>Moves vertices of the mesh that is being modelled.</summary>
/// <param name="fromPositions">Previous position of each vertex, in mesh space. <paramref name="toPositions"/> are the new ones.</param>
public sealed class VehicleDIYPlyformMeshPositionCommand(int[] indexes, Vector3[] fromPositions, Vector3[] toPositions) : VehicleDIYBaseCommand
{
    private int[] _indexes = indexes;
    private Vector3[] _fromPositions = fromPositions, _toPositions = toPositions;

    public override bool ChangesNothing => _fromPositions.AsSpan().SequenceEqual(_toPositions);

    public override void OnExecute(VehicleDIYGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            Apply(gameMode, _toPositions);
    }

    public override void OnRollExecute(VehicleDIYGameMode gameMode) => Apply(gameMode, _fromPositions);
    public override void Dispose() => (_indexes, _fromPositions, _toPositions) = ([], [], []);
    public override string GetName() => nameof(VehicleDIYPlyformMeshPositionCommand);

    private void Apply(VehicleDIYGameMode gameMode, Vector3[] places)
    {
        if (gameMode.Plyform.selectedMesh is not { } mesh)
            return;

        Vector3[] positions = [.. mesh.Shape.Positions];
        foreach ((int index, Vector3 position) in _indexes.Zip(places))
            positions[index] = position;
        mesh.Shape.SetPositions(positions);
        mesh.Refresh();
        gameMode.Plyform.RefreshSelection();
    }
}
