/*
 * Checks how ThumbnailCacheManager shares pictures and how a ThumbnailBinder puts them on icons.
 * Acquire returns a lease on the one sprite kept per key; once the last lease is disposed, the
 * entry outlives it for a few seconds of game time, which the tests pass with Run. The nested List
 * is a binder whose picture and loading time the tests control.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

public sealed class ThumbnailTests
{
    /// <summary>
    /// The limit is 640 by 360, and both sides must exceed it: 1280 by 200 is low enough and 640 by
    /// 1000 narrow enough to stay as they are.
    /// </summary>
    [Theory]
    [InlineData(1280, 200, 1280, 200)]
    [InlineData(641, 361, 640, 360)]
    [InlineData(640, 1000, 640, 1000)]
    public void Only_pictures_too_large_both_ways_are_made_smaller(int width, int height, int shownWidth, int shownHeight)
    {
        using HeadlessGame game = HeadlessGame.Start(1, () => Scene.Create("managers").Add<ThumbnailCacheManager>());
        using CacheLease<UiSprite> shown = ThumbnailCacheManager.Instance.Acquire("tank", Picture(width, height))!;
        Assert.Equal((shownWidth, shownHeight), (shown.Data.Width, shown.Data.Height));
    }

    [Fact]
    public void A_picture_is_shared_and_stays_for_those_who_scroll_back()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        ThumbnailCacheManager cache = ThumbnailCacheManager.Instance;
        // The key is already present at the second call, so the 4 by 4 picture is ignored and both
        // leases show the first one.
        CacheLease<UiSprite> first = cache.Acquire("tank", Picture(2, 2))!, second = cache.Acquire("tank", Picture(4, 4))!;
        Assert.Same(first.Data, second.Data);

        first.Dispose();
        // Disposing a lease twice must count once. Otherwise this would use up the reference of
        // the second lease, and the entry would be gone after the ten seconds.
        first.Dispose();
        game.Run(10);
        Assert.True(cache.IsResident("tank"));
        second.Dispose();
        // After the last release the entry is still there at 4.5 seconds and gone at 5.5.
        game.Run(4.5f);
        Assert.True(cache.IsResident("tank"));
        game.Run(1);
        Assert.False(cache.IsResident("tank"));

        // A lease from before the clearing must not release the new entry.
        CacheLease<UiSprite> old = cache.Acquire("tank", Picture(2, 2))!;
        cache.Clear();
        using CacheLease<UiSprite> fresh = cache.Acquire("tank", Picture(4, 4))!;
        old.Dispose();
        // Ten seconds exceed the time an unused entry is kept, so the entry would be gone if the
        // old lease had released it.
        game.Run(10);
        Assert.True(cache.IsResident("tank"));
    }

    [Fact]
    public void A_list_that_shows_a_picture_follows_when_there_is_a_newer_one()
    {
        using HeadlessGame game = HeadlessGame.Start(1, () => Scene.Create("managers").Add<ThumbnailCacheManager>());
        var list = new List { Newest = Picture(2, 2) };
        var card = new Icon();
        list.Load(card, "tank", 0);
        list.Newest = Picture(4, 4);
        // The card was not loaded again by the test: forgetting the key must make the binder fetch
        // the newer picture itself. No time needs to pass, since Delay is already complete.
        ThumbnailCacheManager.Instance.Forget(["tank"]);
        Assert.Equal(4, card.Sprite?.Width);
    }

    [Fact]
    public void A_picture_that_is_there_waits_behind_no_other()
    {
        using HeadlessGame game = HeadlessGame.Start(1, () => Scene.Create("managers").Add<ThumbnailCacheManager>());
        using CacheLease<UiSprite> known = ThumbnailCacheManager.Instance.Acquire("tank", Picture(2, 2))!;
        // Nobody completes this task, so the load of "boat" occupies the only loading slot for
        // good.
        var list = new List { Newest = Picture(4, 4), Delay = new TaskCompletionSource().Task };
        list.Load(new Icon(), "boat", 0);
        var card = new Icon();
        list.Load(card, "tank", 1);
        // Newest is a different picture, so the same sprite proves that it came straight from the
        // cache and neither waited nor loaded.
        Assert.Same(known.Data, card.Sprite);
    }

    /// <summary>
    /// A picture with a single level, all zero bytes; only its size matters here.
    /// </summary>
    private static Texture Picture(int width, int height)
    {
        var info = new TextureInfo(width, height, PixelFormat.Rgba8Srgb);
        return new Texture(info, [new byte[info.BytesOf(0)]]);
    }

    private sealed class List() : ThumbnailBinder<string>(maxConcurrentLoads: 1)
    {
        public required Texture Newest { get; set; }
        public Task Delay { get; init; } = Task.CompletedTask;

        protected override string KeyOf(string data) => data;

        protected override async Task<CacheLease<UiSprite>?> LoadHandleAsync(string data)
        {
            await Delay;
            return ThumbnailCacheManager.Instance.Acquire(data, Newest);
        }
    }
}
