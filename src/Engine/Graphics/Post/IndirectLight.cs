namespace Vantrel.Engine;

/// <summary>Settings of ambient occlusion and bounced light in screen space; see <see cref="IndirectLightFeature"/>.</summary>
public sealed class IndirectLight
{
    public bool Active = true;

    /// <summary>Strength of the bounced light.</summary>
    public float Intensity = 0.5f;

    /// <summary>Surfaces nearer than this block ambient light, in metres.</summary>
    public float OccluderDistance = 0.725f;
}
