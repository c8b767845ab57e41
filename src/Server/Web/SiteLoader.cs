/*
 * Turns the operator's file into content that the server shows. LoadAsync reads and checks it
 * before it stores anything, so a file that Check refuses changes nothing. Then it replaces the
 * names of pictures by IDs, writes the posts to the forum's table, and hands the rest to
 * SiteContent, which keeps it for later starts. The summary ends with the packages that the
 * catalogue lacks.
 */
namespace Vantrel.Server;

/// <summary>Loads the operator's file: stores the pictures that it names, and posts to the forum. Scoped to the request.</summary>
public sealed class SiteLoader(ServerDb db, SiteContent site, Catalogue catalogue, FileStore files, TimeProvider time)
{
    /// <summary>
    /// Marks the forum posts that come from the file: the key "may" becomes the ID "site-may".
    /// LoadAsync unpins by this prefix, so posts from elsewhere must not use it, and with another
    /// prefix the posts already stored would no longer be found.
    /// </summary>
    private const string OwnPost = "site-";

    /// <returns>A summary. Throws <see cref="BadDataException"/> if the file cannot be loaded.</returns>
    public async Task<string> LoadAsync(string path)
    {
        try
        {
            SiteFile content = WebJson.Read<SiteFile>(await File.ReadAllTextAsync(path)) ?? throw new BadDataException("it is empty");
            // The file has been read by now, so its path is no root and has a folder.
            string folder = Path.GetDirectoryName(Path.GetFullPath(path))!;
            Check(content);
            // The IDs are written back into the content, so that SiteContent stores them and not
            // the names of files.
            foreach (SnsCampaignItem campaign in content.campaigns)
                campaign.coverImageId = await StoreAsync(folder, campaign.coverImageId);
            foreach (PromoInfo promotion in content.promotions)
                promotion.imageResourceId = await StoreAsync(folder, promotion.imageResourceId);
            foreach (SitePost post in content.posts)
                await PostAsync(post, await StoreAsync(folder, post.cover));
            // PostAsync only changes tracked posts; this saves them. If it throws, the site keeps
            // its former content.
            await db.SaveChangesAsync();

            // Old news can still be read, but is no longer pinned.
            List<string> named = content.posts.ConvertAll(static post => OwnPost + post.key);
            await db.Set<ForumPost>().Where(post => post.Id.StartsWith(OwnPost) && !named.Contains(post.Id))
                .ExecuteUpdateAsync(static set => set.SetProperty(post => post.PinScope, ForumPost.Unpinned));
            // The posts are in the database now, so SiteContent need not store them too. Their
            // keys were collected above, before the list is emptied.
            content.posts = [];
            site.Set(content);
            return $"Loaded: {content.campaigns.Count} campaigns, {content.shop.Count} items in the shop, {content.promotions.Count} promotions, "
                + $"version {content.release.appVersion} of the game.{await TellMissingAsync(content)}";
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or BadDataException or ArgumentException)
        {
            // The messages thrown above are fragments, such as "it is empty"; the path is put in
            // front of them here.
            throw new BadDataException($"{path} cannot be loaded: {e.Message}", e);
        }
    }

    private static void Check(SiteFile content)
    {
        // Groups by slug to find an empty or repeated one: of "a", "b", "a" it reports "a". An
        // empty slug is refused even if it occurs once.
        if (content.campaigns.GroupBy(static campaign => campaign.slug).FirstOrDefault(static group => group.Key.Length == 0 || group.Count() > 1) is { } campaign)
            throw new BadDataException($"each campaign needs a slug of its own, not '{campaign.Key}'");
        if (content.campaigns.Find(static campaign => !Campaigns.IsTimeOrEmpty(campaign.startAt) || !Campaigns.IsTimeOrEmpty(campaign.endAt)) is { } undated)
            throw new BadDataException($"startAt and endAt of the campaign '{undated.slug}' must be times such as 2027-01-31 or 2027-01-31T18:00Z");
        // Exchanges look up an offer by its _id, and grants are counted against its limits by the
        // same ID, so two offers must not share one.
        if (content.shop.GroupBy(static offer => offer._id).FirstOrDefault(static group => group.Key.Length == 0 || group.Count() > 1) is { } offer)
            throw new BadDataException($"each item in the shop needs an _id of its own, not '{offer.Key}'");
        // A repeated key is not refused: PostAsync finds the post that is already tracked, and the
        // later entry wins.
        if (content.posts.Find(static post => post.key.Length == 0 || post.title.Count == 0) is not null)
            throw new BadDataException("each post needs a key and a title");
    }

    private async Task<string> TellMissingAsync(SiteFile content)
    {
        CatalogueList packages = await catalogue.GetAsync();
        // Missing packages are only reported and do not stop the load. The shop asks the catalogue
        // at each request, so an offer appears once its package is there. A package named by both
        // shop and campaign is listed once.
        string[] missing = [.. content.shop.Select(static offer => offer.modPackUid)
            .Concat(content.campaigns.SelectMany(static campaign => campaign.rewardPack?.workshopPackGuids ?? [])).Distinct().Where(guid => packages.Find(guid) is null)];
        return missing.Length == 0
            ? ""
            : $"\nPlayers cannot get these packages here, so the shop leaves them out and campaigns cannot reward with them: {string.Join(", ", missing)}";
    }

    /// <param name="picture">A file beside the loaded one, or the ID of a stored picture.</param>
    private async Task<string> StoreAsync(string folder, string picture)
    {
        // An empty name means no picture and stays empty.
        if (picture.Length == 0 || await files.FindAsync(picture) is not null)
            return picture;
        // A missing picture throws an IOException here, which LoadAsync reports as a file that
        // cannot be loaded.
        await using FileStream content = File.OpenRead(Path.Combine(folder, picture));
        return (await files.FindOwnPictureAsync(content) ?? await files.AddPictureAsync(null, picture, content)).Id;
    }

    /// <summary>
    /// Adds or updates a post without saving; LoadAsync saves all of them together.
    /// </summary>
    private async Task PostAsync(SitePost post, string cover)
    {
        long now = time.GetUtcNow().ToUnixTimeMilliseconds();
        ForumPost? known = await db.Set<ForumPost>().FindAsync(OwnPost + post.key);
        // CreatedAt is set only for a new post, so it survives later loads. The values below are
        // overwritten each time, and LastActivityAt moves on even if the text is the same.
        if (known is null)
            db.Add(known = new ForumPost { Id = OwnPost + post.key, Category = ForumPost.News, CreatedAt = now });
        known.Titles = post.title;
        known.Texts = post.text;
        known.Category = post.category.Length > 0 ? post.category : ForumPost.News;
        known.PinScope = post.isPinned ? ForumPost.PinnedEverywhere : ForumPost.Unpinned;
        known.CoverId = cover;
        known.LastActivityAt = now;
    }
}
