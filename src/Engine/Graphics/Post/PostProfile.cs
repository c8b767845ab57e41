namespace Vantrel.Engine;

public enum ToneMapping { None, Neutral, Filmic }

/// <summary>Post-processing settings of a volume. A value that is not set leaves what other volumes say.</summary>
[StoredName("PostProfile")]
public sealed class PostProfile : RecordAsset
{
    /// <summary>Exposure in stops: 1 is twice as bright.</summary>
    [Stored] public float? Exposure { get; set; }

    /// <summary>From -100 to 100, for contrast as for saturation.</summary>
    [Stored] public float? Contrast { get; set; }
    [Stored] public float? Saturation { get; set; }

    /// <summary>Rotates all colours' hue, in degrees.</summary>
    [Stored] public float? Hue { get; set; }
    [Stored] public Color? Filter { get; set; }
    [Stored] public ToneMapping? ToneMapping { get; set; }

    /// <summary>A colour lookup table: a strip of 32 squares with 32 pixels a side.</summary>
    [Stored] public Texture? LookUp { get; set; }
    [Stored] public float? LookUpShare { get; set; }

    /// <summary>Strength of the bloom.</summary>
    [Stored] public float? BloomIntensity { get; set; }

    /// <summary>Brightness above which light blooms.</summary>
    [Stored] public float? BloomThreshold { get; set; }

    /// <summary>Reach of the bloom, from 0 to 1.</summary>
    [Stored] public float? BloomSpread { get; set; }

    /// <summary>How dark the corners are, from 0 to 1.</summary>
    [Stored] public float? VignetteIntensity { get; set; }
    [Stored] public float? VignetteSoftness { get; set; }
    [Stored] public Color? VignetteColor { get; set; }

    /// <summary>Centre of the bright part, as fractions of the image from its lower left.</summary>
    [Stored] public Vector2? VignetteCenter { get; set; }

    /// <summary>Whether the bright part is a circle, instead of as wide as the image.</summary>
    [Stored] public bool? VignetteIsRound { get; set; }

    /// <summary>Settings of the depth of field. Null leaves those of other volumes.</summary>
    [Stored] public DepthOfField? DepthOfField { get; set; }

    /// <summary>
    /// Motion blur and indirect light are null if the volume does not set them. The player's settings can switch and tune them only where a
    /// volume has them.
    /// </summary>
    [Stored] public MotionBlur? MotionBlur { get; set; }
    [Stored] public IndirectLight? IndirectLight { get; set; }
}
