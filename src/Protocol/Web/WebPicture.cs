namespace Vantrel.Protocol;

/// <summary>A picture that servers store and games show.</summary>
public static class WebPicture
{
    /// <summary>Games show no larger pictures, as a small file can claim any size.</summary>
    public const int MaxPixels = 16777216;
}
