using Microsoft.AspNetCore.Http.Metadata;

namespace Vantrel.Server;

/// <summary>
/// Maximum length of a page's requests in bytes. ASP.NET's own attribute would set it once more when the page runs. That would lift the smaller
/// limit for forms without files, and log a warning for each form that <see cref="MultipartForm"/> has read.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class PageSizeLimitAttribute(long bytes) : Attribute, IRequestSizeLimitMetadata
{
    public long? MaxRequestBodySize => bytes;
}
