namespace Vantrel.Core;

/// <summary>A disturbance of the water, as by a hit or a shot.</summary>
public struct WaveInteractParameter(float radius, float weight)
{
    public float radius = radius;
    public float weight = weight;

    public static WaveInteractParameter Small => new(2, 8);
    public static WaveInteractParameter Middle => new(3.5f, 10);
    public static WaveInteractParameter Large => new(4.5f, 15);

    /// <summary>The disturbance for a size. Null if there is none, or if the size has to be chosen by the caller.</summary>
    public static WaveInteractParameter? Of(EWaveInteractType size, WaveInteractParameter custom) => size switch
    {
        EWaveInteractType.Small => Small,
        EWaveInteractType.Middle => Middle,
        EWaveInteractType.Large => Large,
        EWaveInteractType.Custom => custom,
        _ => null
    };
}
