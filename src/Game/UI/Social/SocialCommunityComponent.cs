/*
 * Shows forum posts page by page, with covers and translated titles that arrive after a card is
 * bound. OnShown and the buttons go through Load, which admits one request at a time; LoadPage
 * then replaces _items and sets the pager from the answer. Cards are reused for different posts,
 * so BindItem stores the post's ID in Tag, and both clicks and late translations rely on it.
 */
using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The server's forum, page by page. A post opens in the browser.</summary>
public sealed class SocialCommunityComponent : SocialPanelXmlComponent
{
    public const string GameId = ListForumPostsRequest.ThisGame;
    private const int PageSize = 10;

    private readonly List<ForumPostSummary> _items = [];
    /// <summary>
    /// The page last loaded, not the one last asked for. After a failed request the buttons
    /// therefore still count from the page on screen.
    /// </summary>
    private int _currentPage = 1, _totalPages;
    private bool _isLoading;

    public override void OnActivate()
    {
        view.CommunityPostList.MakeRow = MakeItem;
        view.CommunityPostList.BindRow = BindItem;
        // Clears the cover as a card leaves its post, since the card may be bound to another one
        // next.
        view.CommunityPostList.UnbindRow = static row => RemoteImageCache.Default.Clear(CoverOf(row));
        view.CommunityRefreshButton.Click += (_, _) => Load(_currentPage);
        view.CommunityPrevButton.Click += (_, _) => Load(_currentPage - 1);
        view.CommunityNextButton.Click += (_, _) => Load(_currentPage + 1);
        view.CommunityOpenWebButton.Click += (_, _) => AccountManager.Instance.OpenFrontend($"{WebPaths.ForumPage}?gameId={GameId}");
    }

    public override void OnShown() => Load(1);

    /// <summary>
    /// The first matching case wins and fractions are cut off: 59 seconds is "just now", 90 minutes
    /// is 1 hour, and from 30 days on the date is shown. A time in the future has a negative age
    /// and also counts as "just now". An unreadable time gives an empty text, for which BindItem
    /// hides the label.
    /// </summary>
    internal static string FormatRelativeTime(string isoTime, DateTimeOffset now)
    {
        if (!DateTimeOffset.TryParse(isoTime, CultureInfo.InvariantCulture, DateTimeStyles.AssumeLocal, out DateTimeOffset time))
            return "";

        TimeSpan age = now - time;
        return age switch
        {
            { TotalSeconds: < 60 } => LocalizationManager.Get("TimeJustNow"),
            { TotalMinutes: < 60 } => LocalizationManager.Format("TimeMinAgoFmt", (int)age.TotalMinutes),
            { TotalHours: < 24 } => LocalizationManager.Format("TimeHourAgoFmt", (int)age.TotalHours),
            { TotalDays: < 30 } => LocalizationManager.Format("TimeDayAgoFmt", (int)age.TotalDays),
            _ => time.ToLocalTime().ToString("yyyy-MM-dd", CultureInfo.InvariantCulture)
        };
    }

    private static Icon CoverOf(Control card) => card.Part<Icon>("forum-post-cover");

    private void Load(int page)
    {
        // Clicks during a request are dropped, not queued. The upper limit is kept by disabling
        // the next button in LoadPage.
        if (_isLoading || page < 1)
            return;

        LoadPage(page).Forget("Loading the forum");
    }

    /// <summary>Loads and shows a page of the forum. If the request fails, the current page stays.</summary>
    private async Task LoadPage(int page)
    {
        // Set before the first await, so that no second call can pass the check in Load.
        _isLoading = true;
        SocialUIUtil.ShowHint(view.CommunityHintLabel, "CommunityFeedLoading");
        ForumListV2Content? content = await AccountManager.Instance.ListForumPostsV2(GameId, page, PageSize, "recent");
        if (!IsAlive)
            return;

        _isLoading = false;
        if (content is null)
        {
            SocialUIUtil.ShowHint(view.CommunityHintLabel, _items.Count == 0 ? "CommunityFeedError" : null);
            if (_items.Count > 0)
                GameDialog.ShowToast(LocalizationManager.Get("NetworkError"));
            return;
        }

        // Must be compared before _currentPage is overwritten. A refresh of the same page does not
        // ask the list to start from the top.
        bool isOther = page != _currentPage;
        _currentPage = page;
        _totalPages = Math.Max(1, content.pagination.pages);
        _items.Clear();
        // Sticky posts come in front of the others on the first page only, which can therefore
        // hold more than PageSize items.
        if (page == 1)
            _items.AddRange(content.stickies);
        _items.AddRange(content.posts);
        SocialUIUtil.ShowHint(view.CommunityHintLabel, _items.Count == 0 ? "CommunityFeedEmpty" : null);
        view.CommunityPostList.ShowRows(_items.Count, fromTop: isOther);
        view.CommunityPager.IsVisible = true;
        view.CommunityPageLabel.Text = $"{_currentPage} / {_totalPages}";
        view.CommunityPrevButton.IsEnabled = _currentPage > 1;
        view.CommunityNextButton.IsEnabled = _currentPage < _totalPages;
    }

    private Control MakeItem()
    {
        Control card = ctrl.GetTemplate("tpl-forum-post")!.Clone();
        card.Part<Button>("forum-post-root").Click += (_, _) => AccountManager.Instance.OpenFrontend(WebPaths.At(WebPaths.PostPage, (string)card.Tag!));
        return card;
    }

    private void BindItem(Control card, int index)
    {
        ForumPostSummary post = _items[index];
        card.Tag = post.id;
        Set("forum-post-pin", post.pinScope is "" or "none" ? "" : LocalizationManager.Get("ForumPinned"));
        Set("forum-post-lock", post.isLocked ? LocalizationManager.Get("ForumLocked") : "");
        Set("forum-post-category", post.category.Length > 0 ? LocalizationManager.Get($"ForumCat_{post.category}") : "");
        TextBlock title = Set("forum-post-title", post.displayTitle);
        Set("forum-post-summary", post.summary);
        // Takes a whole text element, not a char, so that a surrogate pair or a letter with a
        // combining mark is not cut apart.
        Set("forum-post-avatar", post.authorName.Length > 0 ? StringInfo.GetNextTextElement(post.authorName).ToUpperInvariant() : "?");
        Set("forum-post-author", post.authorName);
        Set("forum-post-reactions", post.totalReactionCount > 0 ? LocalizationManager.Format("ForumReactionsFmt", post.totalReactionCount) : "");
        Set("forum-post-views", LocalizationManager.Format("ForumViewsFmt", post.viewCount));
        Set("forum-post-comments", LocalizationManager.Format("ForumCommentsFmt", post.commentCount));
        // A post without recorded activity shows its time of creation.
        Set("forum-post-time", FormatRelativeTime(post.lastActivityAt.Length > 0 ? post.lastActivityAt : post.createdAt, DateTimeOffset.UtcNow));

        Icon cover = CoverOf(card);
        cover.IsVisible = post.coverResourceId.Length > 0;
        if (cover.IsVisible)
            RemoteImageCache.Default.ShowAsync(cover, AccountManager.FileUrl(post.coverResourceId), RemoteImageCache.SizeThumb).Forget("A post's cover");

        // The title from the server is shown at once and replaced later, only if the post is not
        // available in the player's language.
        string language = LocalizationManager.GetBcp47();
        if (post.displayTitle.Length > 0 && !post.availableLocales.Contains(language))
            TranslateTitle(card, title, post.id, language).Forget("A post's title");

        // Hides a label without text. As cards are reused, both properties are set at each
        // binding, or a label could keep the previous post's state.
        TextBlock Set(string name, string text)
        {
            TextBlock label = card.Part<TextBlock>(name);
            (label.Text, label.IsVisible) = (text, text.Length > 0);
            return label;
        }
    }

    private static async Task TranslateTitle(Control card, TextBlock title, string postId, string language)
    {
        // The card may show another post by the time the translation arrives, so Tag is compared
        // after the wait. Without a translation the title stays as it is.
        if (await AccountManager.Instance.TranslatePostTitle(postId, language) is { } translated && (string)card.Tag! == postId)
            title.Text = translated;
    }
}
