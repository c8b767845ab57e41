using System.Net.Mime;
using Microsoft.Net.Http.Headers;

namespace Vantrel.Server;

public static class FileEndpoints
{
    public static void MapFiles(this IEndpointRouteBuilder endpoints) =>
        endpoints.MapMethods(WebPaths.Files, [HttpMethods.Get, HttpMethods.Head],
            static async (string resourceId, HttpContext context, FileStore files, IHostApplicationLifetime server) =>
        {
            if (await files.FindAsync(resourceId) is not { } file || files.TryOpen(file) is not { } content)
                return Results.NotFound();

            // Abort downloads when the server stops, or it would wait for them. Games resume packages later.
            context.Response.RegisterForDispose(server.ApplicationStopping.Register(context.Abort));

            // A browser must never take a stranger's file for a page of this server.
            IHeaderDictionary headers = context.Response.Headers;
            headers.XContentTypeOptions = "nosniff";
            headers.ContentSecurityPolicy = "default-src 'none'; sandbox";
            headers.CacheControl = "public, max-age=31536000, immutable";
            bool isPicture = file.PictureType.Length > 0;
            return Results.File(content, isPicture ? file.PictureType : MediaTypeNames.Application.Octet, isPicture ? null : file.Name,
                DateTimeOffset.FromUnixTimeMilliseconds(file.CreatedAt / 1000 * 1000), new EntityTagHeaderValue($"\"{file.Id}\""), enableRangeProcessing: true);
        });
}
