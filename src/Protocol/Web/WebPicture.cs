namespace Vantrel.Protocol;

/// <summary>A picture that servers keep and games show.</summary>
public static class WebPicture
{
    /// <summary>A small file can promise any size; beyond this nothing is decoded.</summary>
    public const int MaxPixels = 16777216;
}
