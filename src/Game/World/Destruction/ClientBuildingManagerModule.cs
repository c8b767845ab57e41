namespace Vantrel.Core;

/// <summary>Handles a server's reports of fallen buildings. The game itself does not use it.</summary>
public sealed class ClientBuildingManagerModule
{
    private const float SamePlace = 1e-10f;

    public ClientBuildingManagerModule()
    {
        Scene.Collect(BuildingList);
        BuildingList.ForEach(static building => building.isMasterServerObject = false);
        onServerBuildingDestroyed = HandleServerBuildingDestroyed;
    }

    public List<Building> BuildingList { get; } = [];

    /// <summary>Handler of the server's message: the building's position, and the direction of the fall.</summary>
    public Action<Vector3, Vector3> onServerBuildingDestroyed { get; }

    public void HandleServerBuildingDestroyed(Vector3 position, Vector3 direction)
    {
        Building? building = BuildingList.Find(candidate => Vector3.DistanceSquared(candidate.Transform.Position, position) < SamePlace);
        if (building?.DestroyType == BuildingDestroyType.ByModelReplace)
            building.ShowCollapseModel();
        else if (building?.DestroyType == BuildingDestroyType.ByCollapseAnimator)
            building.PlayCollapseAnim(direction, Building.FastCollapseSpeed);
    }
}
