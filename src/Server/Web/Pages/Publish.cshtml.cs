/*
 * Publishes a package from an uploaded archive, with up to eight pictures. The form is checked
 * first, then the pictures are stored, and the archive goes through Uploads to Publisher, whose
 * package supplies the guid for the address of the result.
 */
using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Mvc;
using Microsoft.AspNetCore.RateLimiting;
using Microsoft.Extensions.Options;

namespace Vantrel.Server.Pages;

[Authorize, EnableRateLimiting(WebLimits.Uploads), PageSizeLimit(PublishModel.MaxRequestBytes)]
public sealed class PublishModel(Publisher publisher, FileStore files, IOptions<FileSettings> settings, Uploads uploads) : SitePage
{
    /// <summary>
    /// 2200 MiB are 2,306,867,200 bytes, more than an int can hold, hence the L.
    /// </summary>
    public const long MaxRequestBytes = 2200L << 20;

    private const int MaxPictures = 8;

    public async Task<IActionResult> OnPostAsync(IFormFile? archive, List<IFormFile> pictures, string name = "", string description = "", string changelog = "", string tags = "")
    {
        if (archive is null || pictures.Count > MaxPictures)
            return Refuse(T["WebBadRequest"]);
        // The setting counts in units of 1 << 20 bytes. It is cast before the shift, since 2048 <<
        // 20 would already overflow an int.
        if (archive.Length > (long)settings.Value.LargestPackage << 20)
            return Refuse(T["WebRefused", $"{archive.Length >> 20} MB > {settings.Value.LargestPackage} MB"]);

        List<string> pictureIds = await files.AddPicturesAsync(Me!.Id, pictures);
        // Tags may be separated by Western or Chinese commas, and empty ones are dropped: "a,,b"
        // gives two tags.
        Package package = await uploads.UseAsync(archive, path => publisher.PublishAsync(Me!.Id, path, archive.FileName, new PublishForm
        {
            Name = name,
            Description = description,
            Changelog = changelog,
            Tags = tags.Split([',', '，', '、'], StringSplitOptions.RemoveEmptyEntries),
            PictureIds = pictureIds
        }));
        return Finish(T["WebPublished"], $"/workshop-pack/{Uri.EscapeDataString(package.Guid)}");
    }
}
