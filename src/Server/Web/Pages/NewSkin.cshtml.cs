/*
 * Publishes skin packs and lists those of the signed-in player, who can also remove them. A post
 * checks the form, stores the pictures, and then passes the archive through Uploads to Skins,
 * together with the picture ids.
 */
using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Mvc;
using Microsoft.AspNetCore.RateLimiting;

namespace Vantrel.Server.Pages;

[Authorize, EnableRateLimiting(WebLimits.Uploads), PageSizeLimit(NewSkinModel.MaxRequestBytes)]
public sealed class NewSkinModel(Skins skins, ServerDb db, FileStore files, Uploads uploads) : SitePage
{
    /// <summary>
    /// Room for one archive and four pictures. This must change together with the picture limit in
    /// OnPostAsync. 4L makes the multiplication use long.
    /// </summary>
    public const long MaxRequestBytes = Skins.MaxArchiveBytes + 4L * FileStore.MaxPictureBytes;

    public List<SkinPack> Mine { get; private set; } = [];

    public Task<IActionResult> OnGetAsync() => ShowAsync();

    protected override async Task<IActionResult> ShowAsync()
    {
        Mine = await db.Set<SkinPack>().AsNoTracking().Where(skin => skin.OwnerId == Me!.Id).OrderByDescending(skin => skin.CreatedAt).ToListAsync();
        return Page();
    }

    public async Task<IActionResult> OnPostAsync(IFormFile? archive, List<IFormFile> pictures, string description = "")
    {
        // Checked before anything is stored, so a refused form leaves no pictures behind.
        if (archive is null || archive.Length > Skins.MaxArchiveBytes || pictures.Count > 4 || description.Length > 1000)
            return Refuse(T["WebBadRequest"]);

        List<string> pictureIds = await files.AddPicturesAsync(Me!.Id, pictures);
        await uploads.UseAsync(archive, path => skins.PublishAsync(Me!.Id, path, archive.FileName, description, pictureIds));
        return Finish(T["WebPublished"], "/skin-pack/new");
    }

    /// <summary>
    /// The owner's id goes along with the pack's id, and a false result is answered as not found.
    /// </summary>
    public async Task<IActionResult> OnPostRemoveAsync(string id) => await skins.RemoveAsync(Me!.Id, id) ? Finish(T["WebRemoved"], "/skin-pack/new") : NotFound();
}
