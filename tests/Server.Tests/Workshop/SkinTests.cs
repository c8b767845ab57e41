/*
 * Publishes skins as ZIP files and checks what players then find in the list and in the download,
 * or why a skin is refused. xUnit creates the class anew for each test case, so each has its own
 * server and author and an empty list. PublishAsync writes the archive and hands it to the Skins
 * service directly; the lists and files are then read over the web. A refusal is a
 * BadDataException, and the tests look for a few words of its message, so rewording a message can
 * break them. The helpers at the end build the schema and damaged variants of one tiny picture.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using System.Text;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class SkinTests : IAsyncLifetime
{
    /// <summary>
    /// The other PNGs are cut from this one by position: 8 bytes of signature and 25 of the header
    /// chunk make the first 33, and the closing chunk is the last 12.
    /// </summary>
    private static readonly byte[] Pixel = Convert.FromBase64String("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg==");

    private TestServer _server = null!;
    private TestPlayer _author = null!;

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.StartAsync();
        _author = await _server.RegisterAsync("Painter");
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    [Fact]
    public async Task A_skin_is_listed_for_its_vehicle_and_arrives_in_a_folder_of_its_own()
    {
        var note = new MemoryStream();
        // C# reads \0 as a complete escape, so the chunk holds the keyword "Comment", a zero byte
        // and the text "52 N 13 E".
        ThumbnailEncoder.WriteChunk(note, "tEXt"u8, "Comment\052 N 13 E"u8.ToArray());
        // The text chunk goes between the header and the image data, where PNG allows it.
        await PublishAsync(("My skin/skin_schema.json", Schema("paint.png")), ("My skin/paint.png", [.. Pixel[..33], .. note.ToArray(), .. Pixel[33..]]));
        SkinPackSummary skin = Assert.Single((await _server.GetAsync<SkinPackListContent>($"{WebPaths.SkinPacks}?page=1&limit=18&keyword=snow&vehicleGuid=tiger")).content!.packs);
        Assert.Equal(("Snow", "Painter", 1), (skin.skinName, skin.authorName, skin.textureThumbnails.Count));
        Assert.Empty((await _server.GetAsync<SkinPackListContent>($"{WebPaths.SkinPacks}?vehicleGuid=panther")).content!.packs);

        using var archive = new ZipArchive(new MemoryStream(await _server.DownloadAsync($"{_server.Address}/gcs/{skin.modpackResourceId}")));
        // The player's folder "My skin" has become "skin", and a package.json has been added.
        // Sorting makes the order inside the archive irrelevant.
        Assert.Equal(["package.json", "skin/paint.png", "skin/skin_schema.json"], archive.Entries.Select(static entry => entry.FullName).Order(StringComparer.Ordinal));
        var texture = new MemoryStream();
        await using (Stream entry = archive.GetEntry("skin/paint.png")!.Open())
            await entry.CopyToAsync(texture, TestContext.Current.CancellationToken);
        // The texture equals the picture without the text chunk, so what players write into a
        // file's metadata is not passed on.
        Assert.Equal(Pixel, texture.ToArray());
        // The letters PNG stand in bytes 1 to 3 of the signature, behind a first byte that is not
        // ASCII.
        Assert.Equal("PNG", Encoding.ASCII.GetString(await _server.DownloadAsync($"{_server.Address}/gcs/{skin.textureThumbnails[0]}"), 1, 3));

        await OperatorPipe.AskAsync(_server.Data, ["remove", skin.id]);
        Assert.Empty((await _server.GetAsync<SkinPackListContent>(WebPaths.SkinPacks)).content!.packs);
    }

    [Fact]
    public async Task Who_paints_on_somebody_elses_skin_shares_another_one_and_its_author_a_new_version()
    {
        TestPlayer fan = await _server.RegisterAsync("Fan");
        // All three archives carry the GUID s1. The first claims it for Painter, Fan's gets
        // another, and Painter's second one keeps it.
        foreach (TestPlayer author in new[] { _author, fan, _author })
            await PublishAsync(author, ("s/skin_schema.json", Schema("paint.png")), ("s/paint.png", Pixel));
        List<SkinPackSummary> packs = (await _server.GetAsync<SkinPackListContent>(WebPaths.SkinPacks)).content!.packs;
        Assert.All(packs, skin => Assert.Equal(skin.authorName == "Painter", skin.skinGuid == "s1"));
        SkinPackSummary other = Assert.Single(packs, static skin => skin.authorName == "Fan");
        using var archive = new ZipArchive(new MemoryStream(await _server.DownloadAsync($"{_server.Address}/gcs/{other.modpackResourceId}")));
        using var schema = new StreamReader(archive.GetEntry("skin/skin_schema.json")!.Open());
        // The new GUID must also stand in the schema inside the archive, not just in the list.
        Assert.Contains(other.skinGuid, schema.ReadToEnd());
    }

    /// <summary>
    /// Windows forbids quotes and question marks in file names and drops a dot at the end, and JSON
    /// has to escape quotes. A name that went through a path or came out unescaped would change.
    /// </summary>
    [Theory]
    [InlineData("Kursk \"43\"")]
    [InlineData("Who?")]
    [InlineData("Winter.")]
    public async Task Players_name_their_skins_as_they_like(string name)
    {
        // PublishAsync passes the same texts to the service each time, so the listed name can come
        // from the schema alone.
        await PublishAsync(("s/skin_schema.json", Schema("paint.png", name)), ("s/paint.png", Pixel));
        Assert.Equal(name, Assert.Single((await _server.GetAsync<SkinPackListContent>(WebPaths.SkinPacks)).content!.packs).skinName);
    }

    /// <summary>
    /// The extra file has a schema as its content in each case, so the name decides. The last one
    /// lies beside the folder s and makes a second skin.
    /// </summary>
    [Theory]
    [InlineData("run.lua", "not part of a skin")]
    [InlineData("../../saves/x.png", "escapes")]
    [InlineData("skin_schema.json", "more than one skin")]
    public async Task What_is_no_skin_is_refused(string extra, string reason) =>
        Assert.Contains(reason, (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(("s/skin_schema.json", Schema("paint.png")), ("s/paint.png", Pixel), (extra, Schema("paint.png"))))).Message);

    [Fact]
    public async Task Textures_must_be_pictures_with_plain_names()
    {
        // The second file starts like a JPEG of 8 by 8 pixels, but zeros follow the frame header
        // instead of a scan.
        foreach (byte[] file in new[] { "text"u8.ToArray(), [0xFF, 0xD8, 0xFF, 0xC0, 0, 11, 8, 0, 8, 0, 8, 1, 1, 0x11, 0, .. new byte[40]] })
            Assert.Contains("save it as PNG", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(("s/skin_schema.json", Schema("paint.png")), ("s/paint.png", file)))).Message);
        // In turn: a mebibyte of image data for one pixel; a stream that needs a dictionary; a
        // chunk that claims 268,435,456 bytes at the end of the file; and a length that is -12 as
        // a signed number. With the 12 bytes around each chunk's data, the last would make a step
        // of 0, and a reader that trusted it would stay in place for ever.
        foreach (byte[] picture in new[] { PixelWith(Packed(new byte[1 << 20])), PixelWith(AskingForDictionary), [.. Pixel[..^12], 16, 0, 0, 0, .. "IDAT"u8], [.. Pixel[..^12], 255, 255, 255, 244, .. "back"u8] })
            Assert.Contains("is damaged", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(("s/skin_schema.json", Schema("paint.png")), ("s/paint.png", picture)))).Message);
        Assert.Contains("which skin", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(("s/skin_schema.json", Schema("paint.png", "../../saves")), ("s/paint.png", Pixel)))).Message);
        Assert.Contains("missing", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(("s/skin_schema.json", Schema("../skin_schema.json"))))).Message);
        Assert.Empty((await _server.GetAsync<SkinPackListContent>(WebPaths.SkinPacks)).content!.packs);
    }

    /// <summary>The cost of each picture is known before it is decoded, so that the server only decodes what it has time for.</summary>
    [Theory]
    [InlineData(8192, 4096, 100, null)]
    [InlineData(8192, 8192, 1, "too large")]
    [InlineData(8192, 4096, 101, "100 scans")]
    public void A_picture_says_in_its_head_what_it_would_take(ushort width, ushort height, int scans, string? fault)
    {
        byte[] size = new byte[4];
        BinaryPrimitives.WriteUInt16BigEndian(size, height);
        BinaryPrimitives.WriteUInt16BigEndian(size.AsSpan(2), width);
        // A JPEG gives height before width. Each scan is a start marker with an empty header, a
        // byte of data and FF 00, which stands for a data byte FF and must not be taken for a
        // marker. 8192 × 4096 makes 33,554,432 pixels and passes, 8192 × 8192 makes 67,108,864 and
        // does not.
        byte[] jpeg = [0xFF, 0xD8, 0xFF, 0xC0, 0, 11, 8, .. size, 1, 1, 0x11, 0, .. Enumerable.Repeat<byte[]>([0xFF, 0xDA, 0, 2, 7, 0xFF, 0], scans).SelectMany(static scan => scan), .. new byte[40_000], 0xFF, 0xD9, 0, 0];
        Assert.Contains(fault ?? "", Record.Exception(() => ImageValidator.CountPixels(jpeg, "x.jpg"))?.Message ?? "");
        // Without an expected fault the check above holds for any message, so this call is the one
        // that shows that the picture is accepted.
        if (fault is null)
            Assert.Equal(width * height, ImageValidator.CountPixels(jpeg, "x.jpg"));
    }

    [Fact]
    public async Task A_skin_has_no_more_pixels_than_the_server_has_time_for()
    {
        string[] names = [.. Enumerable.Range(0, 11).Select(static number => $"{number}.png")];
        // Works on a copy, as Pixel is shared by the tests.
        byte[] large = [.. Pixel];
        // Width and height stand at bytes 16 and 20 of a PNG. Each file stays tiny but claims 40
        // million pixels, so the eleven together claim 440 million.
        BinaryPrimitives.WriteInt32BigEndian(large.AsSpan(16), 8000);
        BinaryPrimitives.WriteInt32BigEndian(large.AsSpan(20), 5000);
        Assert.Contains("million pixels", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync([("s/skin_schema.json", Schema(names)), .. names.Select(name => ($"s/{name}", large))]))).Message);
    }

    /// <summary>
    /// In the second byte of a zlib stream, the bit 0x20 announces a preset dictionary, whose
    /// number follows in four bytes. 0x78BB is divisible by 31, as the format demands, so the
    /// header itself is valid. The compressed data behind it has lost its own two header bytes.
    /// </summary>
    private static byte[] AskingForDictionary => [0x78, 0xBB, 0, 0, 0, 1, .. Packed([0, 255])[2..]];

    private static byte[] Packed(byte[] lines)
    {
        var packed = new MemoryStream();
        // The stream must be closed before the bytes are taken, as it writes its end on closing.
        // ToArray still works on the closed MemoryStream.
        using (var zlib = new ZLibStream(packed, CompressionLevel.Optimal))
            zlib.Write(lines);
        return packed.ToArray();
    }

    /// <summary>Copies the picture of one pixel, with other image data behind the header.</summary>
    private static byte[] PixelWith(byte[] packed)
    {
        byte[] length = new byte[4];
        BinaryPrimitives.WriteInt32BigEndian(length, packed.Length);

        // The header ends after 33 bytes; nobody checks the checksum.
        return [.. Pixel[..33], .. length, .. "IDAT"u8, .. packed, 0, 0, 0, 0, .. Pixel[^12..]];
    }

    private static byte[] Schema(string texture, string skinName = "Snow") => Schema([texture], skinName);

    /// <summary>
    /// GUID and vehicle are the same for each schema, so that publishing twice meets the skin that
    /// is already there.
    /// </summary>
    private static byte[] Schema(string[] textures, string skinName = "Snow") => Encoding.UTF8.GetBytes(WebJson.Write(new SkinSchema
    {
        skinGuid = "s1",
        skinName = skinName,
        vehicleName = "Tiger",
        vehicleGuid = "tiger",
        textures = Array.ConvertAll(textures, static texture => new SkinTextureEntry { textureName = texture })
    }));

    private Task PublishAsync(params (string Name, byte[] Content)[] files) => PublishAsync(_author, files);

    private async Task PublishAsync(TestPlayer author, params (string Name, byte[] Content)[] files)
    {
        string path = Path.Combine(_server.Data, "upload.zip");
        // ZipFile.Open in Create mode fails if the file exists, and some tests publish several
        // times.
        File.Delete(path);
        // Closing the archive writes its directory, so this block has to end before the service
        // reads the file. An archive being created also allows one open entry at a time, hence the
        // using inside the loop.
        using (ZipArchive zip = ZipFile.Open(path, ZipArchiveMode.Create))
        {
            foreach ((string name, byte[] content) in files)
            {
                using Stream entry = zip.CreateEntry(name).Open();
                entry.Write(content);
            }
        }

        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        await scope.ServiceProvider.GetRequiredService<Skins>().PublishAsync(author.Id, path, "Snow", "White", []);
    }
}
