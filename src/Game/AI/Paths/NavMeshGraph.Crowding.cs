namespace Vantrel.Core;

// Influence map of recent unit positions. Path costs use it to avoid crowds.
public sealed partial class NavMeshGraph
{
    /// <summary>Minimum seconds between two updates. Each update halves the old values.</summary>
    private const float HeatmapInterval = 1;

    private const float HeatPerVehicle = 2, HeatBeside = 1, HeatBeyond = 0.5f;

    private float _lastHeatmapTime = float.NegativeInfinity;

    /// <summary>Crowding of each triangle: at each update, a unit adds up to 2. Written on the main thread, never during a search.</summary>
    public float[] TriangleCrowding { get; }

    /// <summary>Crowding at a position; 0 far from the mesh.</summary>
    public float GetCrowdingAt(Vector3 position) => FindTriangleAtPosition(position) is >= 0 and int triangle ? TriangleCrowding[triangle] : 0;

    /// <summary>Updates the influence map, at most once per interval.</summary>
    public void UpdateHeatmap()
    {
        if (GameTime.Now - _lastHeatmapTime < HeatmapInterval)
            return;

        _lastHeatmapTime = GameTime.Now;
        foreach (ref float heat in TriangleCrowding.AsSpan())
            heat *= 0.5f;

        foreach (AbstractBattlePlayer player in GameModeManager.Instance.GetBattlePlayerList())
        {
            if (player.IsAlive && FindTriangleAtPosition(player.Vehicle!.GetPosition()) is >= 0 and int triangle)
                Heat(triangle);
        }
    }

    private void Heat(int triangle)
    {
        TriangleCrowding[triangle] += HeatPerVehicle;
        foreach (int beside in Neighbors.AsSpan(triangle * 3, 3))
        {
            if (beside < 0)
                continue;

            TriangleCrowding[beside] += HeatBeside;
            foreach (int beyond in Neighbors.AsSpan(beside * 3, 3))
            {
                if (beyond >= 0 && beyond != triangle)
                    TriangleCrowding[beyond] += HeatBeyond;
            }
        }
    }
}
