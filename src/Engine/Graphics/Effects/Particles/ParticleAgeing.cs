namespace Vantrel.Engine;

/// <summary>Changes of particles over their life. All values are factors on the values at birth.</summary>
public sealed class ParticleAgeing
{
    [Stored] public EffectValue Size = 1;
    [Stored] public EffectColor Tint = EffectColor.White;
    [Stored] public EffectValue Spin = 1;
}
