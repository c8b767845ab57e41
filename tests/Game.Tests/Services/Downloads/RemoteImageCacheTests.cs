/*
 * Tests the cache that fetches pictures from an address, scales them and keeps them for the
 * elements that show them. A local server supplies a 400 x 300 PNG, or whatever a test puts in its
 * place, and the cache holds at most three pictures once nobody waits for more. Wait keeps the
 * headless game running until a fetch is done, since nothing else drives its frames. Game errors
 * are recorded, which lets a test compare the reasons for refusals.
 */
using System.Buffers.Binary;
using System.IO.Hashing;
using SkiaSharp;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Services;

public sealed class RemoteImageCacheTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(seed: 1, static () => { });
    private readonly FileServer _server = new(Picture(400, 300));
    private readonly RemoteImageCache _cache = new(capacity: 3, static () => new SocketsHttpHandler());

    public void Dispose()
    {
        _cache.Close();
        _server.Dispose();
        _game.Dispose();
    }

    [Fact]
    public void One_address_is_fetched_once_and_anew_only_for_a_larger_picture()
    {
        // Both calls are made before the first is complete, so they must share one request.
        Task<UiSprite?> first = _cache.GetAsync(_server.Url, 10), second = _cache.GetAsync(_server.Url, 10);
        UiSprite small = Wait(first)!;
        Assert.Same(small, Wait(second));
        // A size of 10 still yields a picture 32 wide; the height follows the 4 to 3 shape of the
        // source.
        Assert.Equal((32, 24), (small.Width, small.Height));
        Assert.Single(_server.Requests);

        var element = new Icon();
        _game.Ui().Documents.Children.Add(element);
        _cache.HoldFor(element, _server.Url);
        _cache.HoldFor(element, _server.Url);
        // When the larger picture can't be fetched, the small one is returned instead of null. The
        // failure isn't final: the next call gets the large one.
        _server.Answer = static request => request.SendAsync("404 Not Found", "nothing"u8.ToArray());
        Assert.Same(small, Wait(_cache.GetAsync(_server.Url, 512)));

        _server.Answer = _server.ServeRange;
        UiSprite large = Wait(_cache.GetAsync(_server.Url, 512))!;
        Assert.Equal((400, 300), (large.Width, large.Height));
        Assert.Same(large, Wait(_cache.GetAsync(_server.Url, 4096)));   // the image is no larger
        _game.Run(0.1f);
        _cache.ClearUnused();
        // The large picture has replaced the small one, so only its 480,000 bytes count, at 4 per
        // pixel. It survives ClearUnused because the element holds the address.
        Assert.Equal((1, 400 * 300 * 4), (_cache.Count, _cache.Bytes));
    }

    [Fact]
    public void A_failed_picture_is_asked_for_again_and_none_is_decoded_beyond_the_limits()
    {
        _server.Answer = static request => request.SendAsync("404 Not Found", "nothing"u8.ToArray());
        Assert.Null(Wait(_cache.GetAsync(_server.Url, 256)));
        _server.Answer = _server.ServeRange;
        Assert.NotNull(Wait(_cache.GetAsync(_server.Url, 256)));

        byte[] gif = [.. "GIF89a"u8, 1, 0, 1, 0, 0, 0, 0];
        // The declared size alone leads to refusal, at 20 million pixels. A header that claims 1 x
        // 1 for the data of a 10 x 10 picture is refused as well.
        Assert.Null(RemoteImageDecoder.Decode(Claiming(5000, 4000), "huge", 256));
        Assert.Null(RemoteImageDecoder.Decode(Claiming(1, 1), "packed", 256));
        Assert.Null(RemoteImageDecoder.Decode(gif, "gif", 256));
        Assert.Null(RemoteImageDecoder.Decode([0xFF, 0xD8, 0xFF, 0xDA, 0, 0], "no frame", 256));
        Assert.Null(Wait(_cache.GetAsync("", 256)));

        // One byte more than 16 MiB. The changed address matters, as the plain one is already
        // cached and would be answered without a fetch.
        _server.Answer = static request => request.SendAsync("200 OK", new byte[(16 << 20) + 1]);
        Assert.Null(Wait(_cache.GetAsync(_server.Url + "?long", 256)));
        Assert.Equal(
            ["[RemoteImageCache] fetch failed", "[RemoteImage] refused 5000x4000 url=huge", "[RemoteImage] refused 1x1 url=packed", "[RemoteImage] unrecognised image header url=gif", "[RemoteImage] unrecognised image header url=no frame", "[RemoteImageCache] fetch failed"],
            _game.Errors.Select(static error => error.Split(": ")[0]));
    }

    [Fact]
    public void The_oldest_go_first_but_never_one_that_an_element_shows_or_waits_for()
    {
        var element = new Icon();
        _game.Ui().Documents.Children.Add(element);
        Wait(_cache.ShowAsync(element, _server.Url, 64));
        Assert.NotNull(element.Sprite);

        // Five images at once exceed the cache, and still each of them arrives.
        Task<UiSprite?>[] crowd = [.. Enumerable.Range(0, 5).Select(i => _cache.GetAsync($"{_server.Url}?{i}", 64))];
        // Called while the five are still on their way: a picture that someone awaits must not be
        // cleared.
        _cache.ClearUnused();
        Assert.All(crowd, picture => Assert.NotNull(Wait(picture)));
        // Only after the waiting is over does a frame bring the cache back to its capacity of 3.
        _game.Run(0.1f);
        Assert.Equal(3, _cache.Count);

        // Leaving the document ends the element's hold, so its picture can be cleared like the
        // rest.
        _game.Ui().Documents.Children.Remove(element);
        _cache.ClearUnused();
        Assert.Equal((0, 0), (_cache.Count, _cache.Bytes));

        // The element is used again, this time without an image.
        _game.Ui().Documents.Children.Add(element);
        Wait(_cache.ShowAsync(element, null, 64));
        Assert.Null(element.Sprite);
    }

    [Fact]
    public void An_element_shows_the_picture_it_wanted_last()
    {
        // Holds back the slow answer until the quick picture is shown, which fixes the order
        // without relying on timing.
        var gate = new TaskCompletionSource();
        _server.Answer = async request =>
        {
            if (request.Path.EndsWith("?slow"))
                await gate.Task;
            await _server.ServeRange(request);
        };
        var element = new Icon();
        _game.Ui().Documents.Children.Add(element);
        Task slow = _cache.ShowAsync(element, _server.Url + "?slow", 64);
        Wait(_cache.ShowAsync(element, _server.Url + "?quick", 128));
        UiSprite? quick = element.Sprite;
        gate.SetResult();
        Wait(slow);
        // The slow picture arrives last but was asked for first, so it must not replace the quick
        // one.
        Assert.Same(quick, element.Sprite);
    }

    /// <summary>An image of 10 x 10 pixels whose header declares another size.</summary>
    private static byte[] Claiming(int width, int height)
    {
        byte[] file = Picture(10, 10);
        BinaryPrimitives.WriteInt32BigEndian(file.AsSpan(16), width);
        BinaryPrimitives.WriteInt32BigEndian(file.AsSpan(20), height);
        // In a PNG the first chunk's checksum lies at byte 29 and covers the 17 bytes from 12, its
        // type and data. It is renewed here so that the file is refused for its size and not for a
        // broken checksum.
        BinaryPrimitives.WriteUInt32BigEndian(file.AsSpan(29), Crc32.HashToUInt32(file.AsSpan(12, 17)));
        return file;
    }

    private static byte[] Picture(int width, int height)
    {
        using var bitmap = new SKBitmap(width, height);
        bitmap.Erase(SKColors.Orange);
        return bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }

    /// <summary>
    /// Each check also runs the game a little, since a fetch may need frames to finish. After 20
    /// seconds of real time the test fails instead of hanging.
    /// </summary>
    private void Wait(Task task) =>
        Assert.True(SpinWait.SpinUntil(() => { _game.Run(0.02f); return task.IsCompleted; }, 20_000), "the picture never came");

    private UiSprite? Wait(Task<UiSprite?> picture)
    {
        // The cast selects the overload for a plain Task; without it the method would call itself
        // endlessly.
        Wait((Task)picture);
        return picture.GetAwaiter().GetResult();
    }
}
