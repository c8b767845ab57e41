namespace Vantrel.Engine;

/// <summary>
/// Coarse shadows over a whole map, beyond the reach of the cascades: distant trees, houses and vehicles would seem to float without them.
/// They cost next to nothing, because static casters are seldom redrawn.
/// </summary>
/// <param name="Area">Where the shadows fall. The smaller the area, the finer they are.</param>
/// <param name="StaticLayers">Layers of mostly static casters. The ground itself is on no layer of either kind.</param>
/// <param name="Moving">Layers of moving casters.</param>
public sealed record FarShadows(Bounds Area, LayerMask StaticLayers, LayerMask Moving);
