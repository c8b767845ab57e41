namespace Vantrel.Core;

/// <summary>Takes the picture of a design for lists.</summary>
public static class DesignThumbnail
{
    /// <summary>A JPEG; null where no pictures are made.</summary>
    public static Task<byte[]?> AsyncRender(DIYUserDefined design) => Task.FromResult<byte[]?>(null);
}
