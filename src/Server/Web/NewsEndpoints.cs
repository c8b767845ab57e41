/*
 * Maps the routes for forum posts, the game's version, promotions and usage reports. Handlers read
 * SiteContent.Current on each request, while posts come from Forum and reports go to Analytics.
 * StatusOf gives a game its version data together with the address of the release note, which the
 * ReleaseNote route then serves as XML.
 */
using System.Xml.Linq;

namespace Vantrel.Server;

/// <summary>News for the player: releases, the banner and posts. Also takes the game's usage reports, if the operator wants them.</summary>
public static class NewsEndpoints
{
    public static void MapNews(this IEndpointRouteBuilder endpoints)
    {
        // A request for another game's posts gets an empty list, not an error; an empty id counts
        // as this game.
        endpoints.MapPost(WebPaths.ForumList, static async (ListForumPostsRequest request, Forum forum) =>
            request.gameId is "" or Forum.GameId ? Reply.Of(await forum.ListAsync(request)) : Reply.Of(new ForumListV2Content()));
        endpoints.MapPost(WebPaths.TranslatePostTitle, static async (TranslatePostTitleRequest request, Forum forum) => Reply.Of(await forum.TranslateAsync(request)));

        endpoints.MapGet(WebPaths.GameStatus, StatusOf);
        endpoints.MapGet(WebPaths.MxGameStatus, StatusOf);
        endpoints.MapPost(WebPaths.SupervisedUpgrade, static (SupervisedUpgradeConfigRequest _, SiteContent site) => Reply.Of(site.Current.upgrade));
        endpoints.MapGet(WebPaths.ReleaseNote, static (string file, SiteContent site) =>
            ReleaseNote(site.Current.release, file) is { } note ? Results.Text(note.ToString(), "application/xml") : Results.NotFound());

        endpoints.MapGet(WebPaths.PromoFeed, static (SiteContent site) => Reply.Of(new PromoFeedContent { promotion = Draw(site.Current.promotions) }));
        // The target comes from the site's promotions, never from the query. An unknown id or an
        // empty address leads to the start page.
        endpoints.MapGet(WebPaths.PromoClick, static (string promotionId, string? lc, SiteContent site) =>
            site.Current.promotions.Find(promotion => promotion.id == promotionId) is { } promotion && SiteContent.Pick(promotion.clickUrl, lc ?? "") is { Length: > 0 } url
                ? Results.Redirect(url)
                : Results.Redirect("/"));

        endpoints.MapGet(WebPaths.AnalyticsStatus, static (Analytics analytics) => Reply.Of(new AnalyticsStatusContent { enabled = analytics.IsOn }));
        endpoints.MapPost(WebPaths.AnalyticsEvent, static async (AnalyticsEventRequest request, Analytics analytics) => Reply.For(await analytics.AddAsync(request)));
    }

    private static Reply StatusOf(HttpContext context, ServerAddress address, SiteContent site) => Reply.Of(new GameStatus
    {
        version = site.Current.release.resVersion,
        displayVersion = site.Current.release.appVersion,
        updateUri = site.Current.release.downloadLink,
        updateNoteUri = $"{address.For(context)}/{WebPaths.At(WebPaths.ReleaseNote, "en-US")}"
    });

    /// <summary>
    /// Picks a promotion at random in proportion to its weight; negative weights count as 0. Null
    /// only for an empty list.
    /// </summary>
    private static PromoInfo? Draw(List<PromoInfo> promotions)
    {
        int draw = Random.Shared.Next(Math.Max(1, promotions.Sum(static promotion => Math.Max(0, promotion.weight))));
        // Takes weights off the draw until it falls below 0, so the list must be walked in order.
        // With weights 3, 0 and 1 the draw is 0 to 3: 2 - 3 = -1 picks the first, while 3 goes to
        // 0, stays 0, and picks the third at -1. If all weights are 0, nothing gets below 0 and
        // the first is taken.
        return promotions.Find(promotion => (draw -= Math.Max(0, promotion.weight)) < 0) ?? promotions.FirstOrDefault();
    }

    /// <param name="file">The locale, with "de-" in front for the other edition of the game.</param>
    private static XElement? ReleaseNote(SiteRelease release, string file)
    {
        // The length keeps the plain locale "de-DE", which has just 5 letters, from being cut to
        // "DE"; "de-en-US" becomes "en-US".
        string locale = file.StartsWith("de-", StringComparison.Ordinal) && file.Length > 5 ? file[3..] : file;
        // Without an app version there is no release to describe, and the route answers 404.
        if (release.appVersion.Length == 0)
            return null;

        // The name "activtiy" is misspelt on purpose: games look for it.
        return new XElement("release",
            new XElement("app-ver", release.appVersion),
            new XElement("res-ver", release.resVersion),
            new XElement("lib-ver", release.libVersion),
            new XElement("download-link", release.downloadLink),
            new XElement("update-note", SiteContent.Pick(release.note, locale)),
            release.activities.Select(activity => new XElement("activtiy", new XElement("title", SiteContent.Pick(activity.title, locale)), new XElement("url", activity.url))));
    }
}
