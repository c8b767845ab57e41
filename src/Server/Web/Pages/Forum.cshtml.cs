/*
 * Shows the forum's posts in the visitor's language, 20 to a page.
 */
namespace Vantrel.Server.Pages;

public sealed class ForumModel(Forum forum) : SitePage
{
    public ForumListV2Content List { get; private set; } = new();

    public async Task OnGetAsync(int p = 1)
    {
        List = await forum.ListAsync(new ListForumPostsRequest { page = p, limit = 20, locale = T.Locale });
        // Sticky posts would otherwise be repeated on later pages.
        if (p > 1)
            List.stickies = [];
    }
}
