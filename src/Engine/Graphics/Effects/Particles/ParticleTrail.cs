namespace Vantrel.Engine;

/// <summary>A ribbon that particles draw behind them.</summary>
public sealed class ParticleTrail
{
    public Material? Material;

    /// <summary>How old its far end is, in seconds.</summary>
    public float Seconds = 0.5f;

    /// <summary>As a share of the particle's size, along the ribbon from the particle to the far end.</summary>
    [Stored] public EffectValue Width = new((0, 1), (1, 0));
    [Stored] public EffectColor Tint = EffectColor.White;

    /// <summary>The share of the particles that have one.</summary>
    public float Share = 1;
}
