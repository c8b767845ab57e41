namespace Vantrel.Core.Replay;

/// <summary>Digs the craters of the battle, each at its time. Whoever jumps back finds the ground as it was then.</summary>
public sealed class ReplayCraterPlayback(ReplayPlaybackStream stream)
{
    /// <summary>In metres: so far above and below a crater its ground is looked for.</summary>
    private const float Reach = 5;

    private readonly HashSet<TerrainManager> _dug = [];
    private int _next;

    /// <summary>Once a frame.</summary>
    public void Tick(double playbackMs)
    {
        if (_next > 0 && stream.Craters[_next - 1].TimeMs > playbackMs)
        {
            foreach (TerrainManager ground in _dug)
                ground.FillCraters();
            _next = 0;
        }

        for (; _next < stream.Craters.Count && stream.Craters[_next].TimeMs <= playbackMs; _next++)
            Dig(stream.Craters[_next].Place, stream.Craters[_next].Size);
    }

    private void Dig(Vector3 place, float size)
    {
        if (!Physics.Raycast(place + Vector3.UnitY * Reach, -Vector3.UnitY, out RayHit hit, 2 * Reach, 1 << SceneLayers.TerrainLayer) ||
            hit.Collider?.Object.Get<TerrainManager>() is not { } ground)
        {
            return;
        }

        ground.Dig(place, size);
        _dug.Add(ground);
    }
}
