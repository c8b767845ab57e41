namespace Vantrel.Core;

/// <summary>Makes a pooled effect look new each time it is shown.</summary>
public sealed class PoolItemComponent : SceneComponent
{
    /// <summary>Remembers how the effect was made. Called once.</summary>
    public void Init() { }

    /// <summary>Called when the effect is shown.</summary>
    public void OnCreate() { }

    /// <summary>Called when the effect goes back.</summary>
    public void OnRecycle() { }

    /// <summary>Its particles are never thinned out.</summary>
    public bool ignoreParticleQualityClamp;
}
