/*
 * Keeps a graph at all times: installing null swaps in one over an empty mesh, so callers need no
 * null check.
 */
namespace Vantrel.Engine;

/// <summary>Holds the navigation mesh of a scene.</summary>
internal sealed class NavScene : SceneService
{
    private static readonly NavMeshData Nothing = new([], [], []);

    public NavMeshData Data => Graph.Data;
    public NavGraph Graph { get; private set; } = new(Nothing);

    public void Install(NavMeshData? data) => Graph = new NavGraph(data ?? Nothing);
}
