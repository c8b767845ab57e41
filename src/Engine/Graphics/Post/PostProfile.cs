namespace Vantrel.Engine;

public enum ToneMapping { None, Neutral, Filmic }

/// <summary>
/// How a place changes the finished picture. A value that is not set leaves what other volumes say.
/// </summary>
public sealed class PostProfile : EngineObject
{
    /// <summary>Steps of exposure: 1 is twice as bright.</summary>
    public float? Exposure { get; set; }

    /// <summary>From -100 to 100, like saturation.</summary>
    public float? Contrast { get; set; }
    public float? Saturation { get; set; }

    /// <summary>Turns all colours by so many degrees.</summary>
    public float? Hue { get; set; }
    public Color? Filter { get; set; }
    public ToneMapping? ToneMapping { get; set; }

    /// <summary>A ready-made grading: a strip of 32 squares with 32 pixels a side.</summary>
    public Texture? LookUp { get; set; }
    public float? LookUpShare { get; set; }

    /// <summary>How much the light of bright things spreads.</summary>
    public float? BloomIntensity { get; set; }

    /// <summary>Only what is brighter spreads.</summary>
    public float? BloomThreshold { get; set; }

    /// <summary>How far, from 0 to 1.</summary>
    public float? BloomSpread { get; set; }

    /// <summary>How dark the corners are, from 0 to 1.</summary>
    public float? VignetteIntensity { get; set; }
    public float? VignetteSoftness { get; set; }
    public Color? VignetteColor { get; set; }
}
