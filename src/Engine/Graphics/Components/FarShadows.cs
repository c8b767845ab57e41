namespace Vantrel.Engine;

/// <summary>
/// Coarse shadows over a whole map, for all that lies beyond the reach of the sharp ones: distant trees, houses and vehicles
/// would seem to float without them. They cost next to nothing, because what stands still is drawn only once.
/// </summary>
/// <param name="Area">Where they fall. The smaller it is, the finer they are.</param>
/// <param name="StaticLayers">Layers of what stands still. The ground itself belongs to neither.</param>
/// <param name="Moving">Layers of what moves.</param>
public sealed record FarShadows(Bounds Area, LayerMask StaticLayers, LayerMask Moving);
