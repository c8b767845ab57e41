/*
 * Lists, reads, writes and removes forum posts with their comments and reactions. Queries for
 * posts pass through DescribeAsync, which adds names, counts and the text for a locale. New posts
 * and comments pass through AddAsync, where a semaphore shared by all requests makes the limits
 * per author hold. Views go to the shared ViewCounter and are added to the stored number when a
 * post is described. A new comment also renews the post's last activity, which decides its place
 * in the list.
 */
using System.Linq.Expressions;

namespace Vantrel.Server;

/// <summary>The public forum. Scoped to the request.</summary>
public sealed class Forum(ServerDb db, FileStore files, ViewCounter views, TimeProvider time)
{
    public const string GameId = ListForumPostsRequest.ThisGame, Operator = "Tarnhold";

    private const int SummaryLength = 160, MaxPerDay = 20, MaxCommentsPerHour = 60, MaxShown = 1000, MaxCommentLength = 2000;

    /// <summary>Maximum letters of all comments on a page; the longest are cut. Many pages may be in memory until their clients have read them.</summary>
    private const int MaxLetters = 128 << 10;

    /// <summary>
    /// Static because each request has its own Forum: a semaphore in the instance would not hold
    /// back other requests. Posts and comments share it.
    /// </summary>
    private static readonly SemaphoreSlim Writing = new(1);

    public async Task<ForumListV2Content> ListAsync(ListForumPostsRequest request)
    {
        var paging = new Paging(request.page, request.limit, 10);
        IQueryable<ForumPost> all = db.Set<ForumPost>().AsNoTracking();
        // An empty category stands for all of them.
        if (request.category.Length > 0)
            all = all.Where(post => post.Category == request.category);
        // Pinned posts are listed apart, on whichever page is asked for, so they count neither for
        // the total nor for the paging. The ID as second sort key below keeps posts with equal
        // times in a fixed order between pages.
        IQueryable<ForumPost> plain = all.Where(post => post.PinScope == ForumPost.Unpinned);
        int total = await plain.CountAsync();
        return new ForumListV2Content
        {
            stickies = await DescribeAsync(all.Where(post => post.PinScope != ForumPost.Unpinned).OrderByDescending(post => post.CreatedAt), request.locale),
            posts = await DescribeAsync(plain.OrderByDescending(post => post.LastActivityAt).ThenBy(post => post.Id).Skip(paging.Skip).Take(paging.Limit), request.locale),
            pagination = new ForumPagination
            {
                page = paging.Page,
                limit = paging.Limit,
                total = total,
                pages = paging.Pages(total),
                hasNext = paging.HasNext(total),
                hasPrev = paging.Page > 1
            }
        };
    }

    /// <summary>Returns the author's own translation of a title. This server does not translate.</summary>
    public async Task<TranslatePostTitleContent> TranslateAsync(TranslatePostTitleRequest request)
    {
        ForumPost? post = await FindAsync(request.id);
        // A missing post and a missing language both end as an empty title, which makes ok false.
        string title = post?.Titles.GetValueOrDefault(request.targetLang) ?? "";
        return new TranslatePostTitleContent { ok = title.Length > 0, kind = "author", targetLang = request.targetLang, title = title };
    }

    public Task<ForumPost?> FindAsync(string id) => db.Set<ForumPost>().AsNoTracking().FirstOrDefaultAsync(post => post.Id == id);

    /// <summary>Reads a post for its page, and counts a view.</summary>
    public async Task<ForumPostSummary?> ReadAsync(string id, string locale)
    {
        if ((await DescribeAsync(db.Set<ForumPost>().AsNoTracking().Where(post => post.Id == id), locale)).FirstOrDefault() is not { } post)
            return null;
        // Counted only once the post is found. The description was made before this, so its own
        // number is raised by one to include the current view.
        views.Posts.Add(id, 1);
        post.viewCount++;
        return post;
    }

    /// <summary>The newest comments, oldest first.</summary>
    public async Task<List<ForumLine>> CommentsAsync(string postId)
    {
        // Only a query so far: it runs once for the lengths and again for the texts, so that long
        // texts need not be loaded before the limit is known.
        IQueryable<ForumComment> shown = db.Set<ForumComment>().Where(comment => comment.PostId == postId).OrderByDescending(static comment => comment.Id).Take(MaxShown);
        List<int> lengths = await shown.Select(static comment => comment.Text.Length).ToListAsync();
        int longest = MaxCommentLength;
        // Lowers the maximum by a tenth until the sum fits into 131,072 letters. 100 comments of
        // 2000 letters go through 1800, 1620, 1458 and 1313 (131,300, still too many) to 1182.
        // Shorter comments stay whole. The loop ends well before the step becomes 0, as even 1000
        // comments fit at 131 letters.
        while (lengths.Sum(length => Math.Min(length, longest)) > MaxLetters)
            longest -= longest / 10;
        // The database cuts the texts, so the full ones do not reach memory. The query above took
        // the newest; sorting by ID here turns them to oldest first.
        return await (from comment in shown
                      join account in db.Set<Account>() on comment.AuthorId equals account.Id
                      orderby comment.Id
                      select new ForumLine(comment.Id, account.Id, account.NickName,
                          comment.Text.Length <= longest ? comment.Text : comment.Text.Substring(0, longest) + "…", comment.CreatedAt)).ToListAsync();
    }

    /// <returns>The new post's ID with <see cref="WebCode.Ok"/>, or the reason for the refusal.</returns>
    public async Task<(int Code, string Id)> WriteAsync(string userId, string category, Dictionary<string, string> titles, string text, string coverId)
    {
        text = text.Trim();
        if (!ForumPost.Categories.Contains(category) || titles.Count == 0
            || titles.Values.Any(static title => title.Length is 0 or > ForumPost.MaxTitleLength) || text.Length is 0 or > ForumPost.MaxTextLength)
            return (WebCode.BadRequest, "");

        // The last 24 hours in milliseconds, not the calendar day.
        long dayAgo = Now - 86_400_000;
        // There is one text for possibly several titles; it is stored under the locale of the
        // first title.
        var post = new ForumPost
        {
            AuthorId = userId,
            Category = category,
            Titles = titles,
            Texts = new() { [titles.Keys.First()] = text },
            CoverId = coverId,
            CreatedAt = Now,
            LastActivityAt = Now
        };
        // The ID is made with the object and is returned after a refusal too, so callers have to
        // look at the code first.
        return (await AddAsync(post, other => other.AuthorId == userId && other.CreatedAt > dayAgo, MaxPerDay), post.Id);
    }

    public async Task<int> CommentAsync(string userId, string postId, string text)
    {
        text = text.Trim();
        long hourAgo = Now - 3_600_000;
        // The pattern fails for a missing post as well as for a locked one.
        if (text.Length is 0 or > MaxCommentLength || await FindAsync(postId) is not { IsLocked: false })
            return WebCode.BadRequest;

        int code = await AddAsync(new ForumComment { PostId = postId, AuthorId = userId, Text = text, CreatedAt = Now },
            comment => comment.AuthorId == userId && comment.CreatedAt > hourAgo, MaxCommentsPerHour);
        // Moves the post up in the list, but only for a comment that was accepted.
        if (code == WebCode.Ok)
            await db.Set<ForumPost>().Where(post => post.Id == postId).ExecuteUpdateAsync(set => set.SetProperty(post => post.LastActivityAt, Now));
        return code;
    }

    /// <summary>Sets the player's reaction, or removes it if the player already had the same one.</summary>
    public async Task ReactAsync(string userId, string postId, ReactionKind kind)
    {
        if (!Enum.IsDefined(kind) || await FindAsync(postId) is null)
            return;

        // The key values have to be in the order of the table's key, post before player. The row
        // is tracked, so changing its kind below is enough for the save.
        ForumReaction? mine = await db.Set<ForumReaction>().FindAsync(postId, userId);
        if (mine is null)
            db.Add(new ForumReaction { PostId = postId, UserId = userId, Kind = kind });
        else if (mine.Kind == kind)
            db.Remove(mine);
        else
            mine.Kind = kind;
        await db.TrySaveAsync();
    }

    /// <param name="by">Must be the author or a moderator; null for the operator.</param>
    public async Task<bool> RemovePostAsync(Account? by, string postId)
    {
        // A missing post is refused for anybody. Posts of the operator have no author, so among
        // players only moderators can remove them.
        if (await FindAsync(postId) is not { } post || by is not null && by.Role != UserRole.Moderator && post.AuthorId != by.Id)
            return false;

        // Comments and reactions go with the post through their required foreign keys. The copy
        // read above still has the cover's ID, and the file is removed last, when the post no
        // longer refers to it.
        await db.Set<ForumPost>().Where(other => other.Id == postId).ExecuteDeleteAsync();

        // Keep the operator's pictures: other content may use the same file.
        if (post is { AuthorId: not null, CoverId.Length: > 0 })
            await files.RemoveAsync(post.CoverId);
        return true;
    }

    /// <summary>
    /// The permission is part of the delete, so false can mean a missing comment or one of somebody
    /// else.
    /// </summary>
    public async Task<bool> RemoveCommentAsync(Account by, long commentId) =>
        await db.Set<ForumComment>().Where(comment => comment.Id == commentId && (by.Role == UserRole.Moderator || comment.AuthorId == by.Id)).ExecuteDeleteAsync() > 0;

    /// <summary>Adds one entry at a time, as parallel ones would not see each other in the count.</summary>
    /// <param name="recent">Entries of the same author that count for the limit.</param>
    private async Task<int> AddAsync<T>(T line, Expression<Func<T, bool>> recent, int most) where T : class
    {
        await Writing.WaitAsync();
        try
        {
            // Count and save stay inside the semaphore. With a limit of 20, an author with 19
            // recent entries can add one more, and a parallel request then counts 20 and is
            // refused.
            if (await db.Set<T>().CountAsync(recent) >= most)
                return WebCode.LimitReached;
            db.Add(line);
            await db.SaveChangesAsync();
            return WebCode.Ok;
        }
        finally
        {
            Writing.Release();
        }
    }

    private long Now => time.GetUtcNow().ToUnixTimeMilliseconds();

    /// <summary>
    /// Runs the query once, then fetches names, comments and reactions for the whole list with one
    /// query each, instead of several for each post. The order of the posts is kept.
    /// </summary>
    private async Task<List<ForumPostSummary>> DescribeAsync(IQueryable<ForumPost> posts, string locale)
    {
        List<ForumPost> list = await posts.ToListAsync();
        // OfType drops the null authors of the operator's posts, which get a fixed name below.
        List<string> ids = list.ConvertAll(static post => post.Id), authors = [.. list.Select(static post => post.AuthorId).OfType<string>()];
        Dictionary<string, string> names = await db.Set<Account>().Where(account => authors.Contains(account.Id))
            .ToDictionaryAsync(account => account.Id, account => account.NickName);
        Dictionary<string, int> comments = await db.Set<ForumComment>().Where(comment => ids.Contains(comment.PostId))
            .GroupBy(comment => comment.PostId).ToDictionaryAsync(group => group.Key, group => group.Count());
        var reactions = await db.Set<ForumReaction>().Where(reaction => ids.Contains(reaction.PostId)).GroupBy(reaction => new { reaction.PostId, reaction.Kind })
            .Select(group => new { group.Key.PostId, group.Key.Kind, Count = group.Count() }).ToListAsync();
        return list.ConvertAll(post =>
        {
            // The groups contain only kinds that occur, so a missing one counts as 0.
            int Count(ReactionKind kind) => reactions.Find(reaction => reaction.PostId == post.Id && reaction.Kind == kind)?.Count ?? 0;
            // Line breaks become spaces, so the summary is a single line. It is cut after 160
            // letters, and spaces at the cut are removed before the ellipsis.
            string text = SiteContent.Pick(post.Texts, locale).ReplaceLineEndings(" ");
            return new ForumPostSummary
            {
                id = post.Id,
                displayTitle = SiteContent.Pick(post.Titles, locale),
                displayLocale = SiteContent.LocaleFor(post.Titles, locale),
                availableLocales = [.. post.Titles.Keys],
                summary = text.Length <= SummaryLength ? text : text[..SummaryLength].TrimEnd() + "…",
                gameId = GameId,
                category = post.Category,
                authorId = post.AuthorId ?? "",
                authorName = post.AuthorId is null ? Operator : names.GetValueOrDefault(post.AuthorId, ""),
                reactionCounts = new ForumReactionCounts
                {
                    like = Count(ReactionKind.Like),
                    love = Count(ReactionKind.Love),
                    laugh = Count(ReactionKind.Laugh),
                    wow = Count(ReactionKind.Wow),
                    sad = Count(ReactionKind.Sad)
                },
                totalReactionCount = reactions.Where(reaction => reaction.PostId == post.Id).Sum(static reaction => reaction.Count),
                commentCount = comments.GetValueOrDefault(post.Id),
                viewCount = post.ViewCount + (int)views.Posts.Of(post.Id),
                pinScope = post.PinScope,
                isLocked = post.IsLocked,
                coverResourceId = post.CoverId,
                createdAt = SitePage.Timestamp(post.CreatedAt),
                lastActivityAt = SitePage.Timestamp(post.LastActivityAt)
            };
        });
    }
}

/// <summary>A comment with its author's name.</summary>
public sealed record ForumLine(long Id, string AuthorId, string AuthorName, string Text, long CreatedAt);
