namespace Vantrel.Engine;

/// <summary>Ribbons that particles draw behind them.</summary>
public sealed class ParticleTrail
{
    public Material? Material;

    /// <summary>Age of a ribbon's far end, in seconds.</summary>
    public float Seconds = 0.5f;

    /// <summary>Width as a fraction of the particle's size, from the particle to the far end of the ribbon.</summary>
    [Stored] public EffectValue Width = new((0, 1), (1, 0));
    [Stored] public EffectColor Tint = EffectColor.White;

    /// <summary>Fraction of the particles that have a ribbon.</summary>
    public float Share = 1;
}
