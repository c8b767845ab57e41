namespace Vantrel.Engine;

/// <summary>Lets things in the picture light and shade their neighbours; see <see cref="IndirectLightFeature"/>.</summary>
public sealed class IndirectLight
{
    public bool Active = true;

    /// <summary>How much of their light they pass on.</summary>
    public float Intensity = 0.5f;

    /// <summary>What is nearer than this keeps the sky's light away.</summary>
    public float OccluderDistance = 0.725f;
}
