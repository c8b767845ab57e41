using Microsoft.AspNetCore.Http.Metadata;

namespace Vantrel.Server;

/// <summary>
/// Maximum length of a page's requests in bytes. ASP.NET's own attribute is no use for pages: it would set the limit once more after
/// <see cref="MultipartForm"/> has read the request, and also undo the smaller limit for forms without files.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class PageSizeLimitAttribute(long bytes) : Attribute, IRequestSizeLimitMetadata
{
    public long? MaxRequestBodySize => bytes;
}
