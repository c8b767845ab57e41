namespace Vantrel.Engine;

/// <summary>How particles change as they grow older. All of it multiplies what they began with.</summary>
public sealed class ParticleAgeing
{
    [Stored] public EffectValue Size = 1;
    [Stored] public EffectColor Tint = EffectColor.White;
    [Stored] public EffectValue Spin = 1;
}
