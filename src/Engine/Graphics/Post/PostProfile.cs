namespace Vantrel.Engine;

public enum ToneMapping { None, Neutral, Filmic }

/// <summary>
/// How a place changes the finished picture. A value that is not set leaves what other volumes say.
/// </summary>
[StoredName("PostProfile")]
public sealed class PostProfile : RecordAsset
{
    /// <summary>Steps of exposure: 1 is twice as bright.</summary>
    [Stored] public float? Exposure { get; set; }

    /// <summary>From -100 to 100, like saturation.</summary>
    [Stored] public float? Contrast { get; set; }
    [Stored] public float? Saturation { get; set; }

    /// <summary>Turns all colours by so many degrees.</summary>
    [Stored] public float? Hue { get; set; }
    [Stored] public Color? Filter { get; set; }
    [Stored] public ToneMapping? ToneMapping { get; set; }

    /// <summary>A ready-made grading: a strip of 32 squares with 32 pixels a side.</summary>
    [Stored] public Texture? LookUp { get; set; }
    [Stored] public float? LookUpShare { get; set; }

    /// <summary>How much the light of bright things spreads.</summary>
    [Stored] public float? BloomIntensity { get; set; }

    /// <summary>Only what is brighter spreads.</summary>
    [Stored] public float? BloomThreshold { get; set; }

    /// <summary>How far, from 0 to 1.</summary>
    [Stored] public float? BloomSpread { get; set; }

    /// <summary>How dark the corners are, from 0 to 1.</summary>
    [Stored] public float? VignetteIntensity { get; set; }
    [Stored] public float? VignetteSoftness { get; set; }
    [Stored] public Color? VignetteColor { get; set; }

    /// <summary>What stays bright, in shares of the picture from its lower left.</summary>
    [Stored] public Vector2? VignetteCenter { get; set; }

    /// <summary>The bright part is a circle, and not as wide as the picture.</summary>
    [Stored] public bool? VignetteIsRound { get; set; }

    /// <summary>What is sharp, if not everything is.</summary>
    [Stored] public DepthOfField? DepthOfField { get; set; }

    /// <summary>Null if the place has no wish for these; the player's settings switch and tune those that it has.</summary>
    [Stored] public MotionBlur? MotionBlur { get; set; }
    [Stored] public IndirectLight? IndirectLight { get; set; }
}
