namespace Vantrel.Core;

/// <summary>How something that hits the water disturbs it.</summary>
public struct WaveInteractParameter(float radius, float weight)
{
    public float radius = radius;
    public float weight = weight;

    public static WaveInteractParameter Small => new(2, 8);
    public static WaveInteractParameter Middle => new(3.5f, 10);
    public static WaveInteractParameter Large => new(4.5f, 15);

    /// <summary>Null for none, and for a size that somebody else has to choose.</summary>
    public static WaveInteractParameter? Of(EWaveInteractType size, WaveInteractParameter custom) => size switch
    {
        EWaveInteractType.Small => Small,
        EWaveInteractType.Middle => Middle,
        EWaveInteractType.Large => Large,
        EWaveInteractType.Custom => custom,
        _ => null
    };
}
