using System.Buffers.Binary;
using System.Text;
using Microsoft.Extensions.DependencyInjection;
using StbImageSharp;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class PhotoTests
{
    private const string Home = "52 N 13 E";

    [Fact]
    public async Task A_players_photo_tells_which_side_is_up_but_not_where_it_was_taken()
    {
        await using TestServer server = await TestServer.StartAsync();
        string owner = (await server.RegisterAsync("Tourist")).Id;
        await using AsyncServiceScope scope = server.App.Services.CreateAsyncScope();
        FileStore files = scope.ServiceProvider.GetRequiredService<FileStore>();
        foreach ((bool isLittle, int table) in new[] { (true, 8), (false, 8), (true, 5000), (false, 60_000) })
        {
            byte[] exif = Exif(isLittle, table), photo = Photo(exif), film = [.. photo, .. new byte[200_000], .. photo], kept = exif[(6 + table)..(6 + table + 14)];
            byte[] stored = await AddAsync(owner, film);
            Assert.Equal(photo.Length, stored.Length);
            Assert.DoesNotContain(Home, Encoding.Latin1.GetString(stored));
            Assert.Equal(exif[..14], stored[6..20]);
            Assert.Equal(kept, stored[(12 + table)..(12 + table + 14)]);
            Assert.Equal(Pixels, stored[^(Pixels.Length + LastNote.Length + 2)..^(LastNote.Length + 2)]);

            // The operator's photos stay unchanged, since they are compared by their bytes.
            Assert.Equal(film, await AddAsync(null, film));
        }

        async Task<byte[]> AddAsync(string? ownerId, byte[] photo) => await File.ReadAllBytesAsync(files.PathOf(await files.AddPictureAsync(ownerId, "photo.jpg", new MemoryStream(photo))));
    }

    [Fact]
    public void A_png_keeps_what_decides_how_it_looks()
    {
        byte[] exif = Exif(isLittle: true, 5000), pixel = ThumbnailEncoder.Of(new ImageResult { Width = 1, Height = 1, Data = new byte[4] });
        byte[] photo = Png(("gAMA", [0, 0, 0, 1]), ("iTXt", Encoding.ASCII.GetBytes(Home)), ("acTL", new byte[8]), ("eXIf", exif[6..]), ("tRNS", new byte[6]));
        exif.AsSpan(14, 5000 - 8).Clear();
        exif.AsSpan(^Home.Length).Clear();
        Assert.Equal(Png(("gAMA", [0, 0, 0, 1]), ("acTL", new byte[8]), ("eXIf", exif[6..]), ("tRNS", new byte[6])), PhotoMetadata.Remove([.. photo, .. photo]));

        // The first chunk of a PNG is its header, of 25 bytes.
        byte[] Png(params (string Kind, byte[] Content)[] chunks)
        {
            var png = new MemoryStream();
            png.Write(pixel.AsSpan(0, 33));
            foreach ((string kind, byte[] content) in chunks)
                ThumbnailEncoder.WriteChunk(png, Encoding.ASCII.GetBytes(kind), content);
            png.Write(pixel.AsSpan(33));
            return png.ToArray();
        }
    }

    /// <summary>A note where the next scan of a progressive photo would begin.</summary>
    private static byte[] LastNote => Note(0xE1, Encoding.ASCII.GetBytes(Home));

    /// <summary>The part of a JPEG between its metadata and its end: eight by eight pixels in one grey.</summary>
    private static byte[] Pixels =>
    [
        0xFF, 0xDB, 0, 67, 0, .. Enumerable.Repeat<byte>(1, 64), 0xFF, 0xC0, 0, 11, 8, 0, 8, 0, 8, 1, 1, 0x11, 0,
        0xFF, 0xC4, 0, 20, 0, 1, .. new byte[15], 0, 0xFF, 0xC4, 0, 20, 0x10, 1, .. new byte[15], 0, 0xFF, 0xDA, 0, 8, 1, 1, 0, 0, 63, 0, 0x3F
    ];

    /// <summary>A photo with a large colour profile between its metadata.</summary>
    private static byte[] Photo(byte[] exif) =>
        [0xFF, 0xD8, .. Note(0xE1, exif), .. Note(0xE1, Encoding.ASCII.GetBytes($"http://ns.adobe.com/xap/1.0/\0{Home}")), .. Enumerable.Repeat(Note(0xE2, [.. "ICC_PROFILE\0"u8, .. new byte[60_000]]), 3).SelectMany(static part => part), .. new byte[] { 0xE2, 0xEB, 0xED, 0xFE }.SelectMany(static kind => Note(kind, Encoding.ASCII.GetBytes(Home))), .. Pixels, .. LastNote, 0xFF, 0xD9];

    private static byte[] Note(byte kind, byte[] content) => [0xFF, kind, (byte)((content.Length + 2) >> 8), (byte)(content.Length + 2), .. content];

    /// <summary>Exif with a directory of one entry. The rest of it tells the location.</summary>
    private static byte[] Exif(bool isLittle, int table)
    {
        byte[] place = new byte[4];
        BinaryPrimitives.WriteInt32BigEndian(place, table);
        if (isLittle)
            place.AsSpan().Reverse();
        byte[] order = Convert.FromHexString(isLittle ? "49492A00" : "4D4D002A"), entry = Convert.FromHexString(isLittle ? "0100120103000100000006000000" : "0001011200030000000100060000");
        string before = string.Concat(Enumerable.Repeat(Home, table / Home.Length + 1))[..(table - 8)];
        return [.. "Exif\0\0"u8, .. order, .. place, .. Encoding.ASCII.GetBytes(before), .. entry, .. Encoding.ASCII.GetBytes(Home)];
    }
}
