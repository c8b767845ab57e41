namespace Vantrel.Engine;

public enum DepthOfFieldMode
{
    /// <summary>Everything beyond a distance is blurred.</summary>
    Gaussian,
    /// <summary>As through a lens: one distance is sharp, and nearer or farther points become discs.</summary>
    Bokeh
}

public sealed class DepthOfField
{
    public DepthOfFieldMode Mode;

    /// <summary>For <see cref="DepthOfFieldMode.Gaussian"/>: distances at which the blur begins and is complete, in metres.</summary>
    public float Start = 10, End = 30;

    /// <summary>For <see cref="DepthOfFieldMode.Gaussian"/>: strength of the full blur; 1 is about half a percent of the image's height.</summary>
    public float MaxRadius = 1;

    /// <summary>For <see cref="DepthOfFieldMode.Bokeh"/>: distance that is sharp, in metres.</summary>
    public float FocusDistance = 10;

    /// <summary>In millimetres.</summary>
    public float FocalLength = 50;

    /// <summary>The f-number: a smaller one blurs more.</summary>
    public float Aperture = 5.6f;
}
