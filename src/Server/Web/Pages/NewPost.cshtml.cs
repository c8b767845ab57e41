/*
 * Writes a forum post with an optional cover picture and an optional English title.
 */
using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Mvc;
using Microsoft.AspNetCore.RateLimiting;

namespace Vantrel.Server.Pages;

/// <summary>
/// The added 1 &lt;&lt; 20 bytes, 1 MiB, leave room for the text fields beside the largest picture.
/// </summary>
[Authorize, EnableRateLimiting(WebLimits.Uploads), PageSizeLimit(FileStore.MaxPictureBytes + (1 << 20))]
public sealed class NewPostModel(Forum forum, FileStore files) : SitePage
{
    public async Task<IActionResult> OnPostAsync(IFormFile? cover, string category = "", string title = "", string english = "", string text = "")
    {
        // Titles are kept by locale. For a visitor whose locale is en-US, a filled English title
        // replaces the first one.
        var titles = new Dictionary<string, string> { [T.Locale] = PlayerText.CleanLine(title) };
        if (PlayerText.CleanLine(english) is { Length: > 0 } translated)
            titles["en-US"] = translated;
        await using Stream? picture = cover?.OpenReadStream();
        // The cover is stored first because the post refers to it by id.
        StoredFile? stored = picture is null ? null : await files.AddPictureAsync(Me!.Id, "cover", picture);
        (int code, string id) = await forum.WriteAsync(Me!.Id, category, titles, text, stored?.Id ?? "");
        if (code == WebCode.Ok)
            return Redirect($"/forum/post/{id}");
        // The post was refused, so the cover stored for it is taken back.
        await files.RollBackAsync();
        return Refuse(TextFor(code));
    }
}
