/*
 * Publishes packages and follows them to the players: through the web lists, the details and the
 * downloads, and through the link, a connection that answers binary messages. Info describes a
 * package, Zip packs it, and PublishAsync stores the bytes on the server's disk and hands them to
 * the Publisher in a scope of its own. Each test case has its own server and author. The link
 * loads a changed list with a delay, so the tests that use it ask repeatedly until the change
 * shows. Refusals are recognised by words in the message of a BadDataException.
 */
using System.IO.Compression;
using System.IO.Hashing;
using System.Net.Http.Headers;
using System.Text;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core.AssetSystem;
using Vantrel.Server;
using WorkshopNetwork.Common;
using WorkshopNetwork.Lobby;
using Xunit;

namespace Vantrel.Tests;

public sealed class WorkshopTests : IAsyncLifetime
{
    private static readonly ClientMeta Client = new() { ClientLang = "EN", Platform = Platform.PlatformWin64, ClientVersion = ClientVersion.ClientVersionCommon, RenderPipline = RenderPipline.RenderPiplineRpn };

    /// <summary>Stands for a code page that only the packer knows.</summary>
    private static readonly Encoding OldNames = Encoding.Latin1;

    private TestServer _server = null!;
    private TestPlayer _author = null!;

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.StartAsync();
        _author = await _server.RegisterAsync("Author");
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    [Fact]
    public async Task A_package_is_listed_with_all_that_it_needs_and_arrives_as_it_was()
    {
        await PublishAsync(Info("parts", version: 3));
        ModPackageInfo tank = Info("tank", needs: "parts"), campaign = Info("campaign", needs: "tank");
        // The campaign asks for parts twice: itself with at least 1, and through the tank with at
        // least 3. The list has to name parts once, with version 3.
        tank.dependencies[0].packageMiniVersion = 3;
        await PublishAsync(tank);
        campaign.dependencies.Add(new ModPackageDependencyData { packageGuid = "parts", packageMiniVersion = 1 });
        // Even without a build target in its description, the package must be listed with a
        // platform and a client version.
        campaign.buildTarget = "";
        byte[] archive = await PublishAsync(campaign);
        // Kept to compare later: this number has to change when something is published, as clients
        // can tell from it that their list is old.
        long before = (await _server.GetAsync<JsonListVersionContent>(WebPaths.PackageListVersion)).content!.version;

        List<JsonListFullRow> rows = (await _server.GetAsync<JsonListFullContent>(WebPaths.PackageListFull)).content!.rows;
        JsonListFullRow row = rows.Single(static row => row.version!.guid == "campaign");
        Assert.Equal([("tank", 1), ("parts", 3)], row.version!.dependencies.Select(static needed => (needed.guid, needed.version)));

        // Clients that accept gzip get the same list in fewer bytes.
        using HttpResponseMessage packed = await _server.SendAsync(new HttpRequestMessage(HttpMethod.Get, $"{_server.Address}/{WebPaths.PackageListFull}") { Headers = { AcceptEncoding = { new StringWithQualityHeaderValue("gzip") } } });
        // GZipStream throws on anything that is not gzip, so this also shows that the answer was
        // really compressed.
        await using (var unpacked = new GZipStream(await packed.Content.ReadAsStreamAsync(TestContext.Current.CancellationToken), CompressionMode.Decompress))
        using (var reader = new StreamReader(unpacked))
            Assert.Equal(rows.Count, WebJson.Read<ServerResponse<JsonListFullContent>>(await reader.ReadToEndAsync(TestContext.Current.CancellationToken))!.content!.rows.Count);

        // The author is the name of the account, not the "Somebody famous" that the package
        // claims, and the address of the owner is left empty.
        Assert.Equal(("PLATFORM_WIN64", "CLIENT_VERSION_ALL", "Author", ""), (row.version.platform, row.version.clientVersion, row.main!.author, row.main.ownerEmail));

        JsonDownloadUrlContent place = (await _server.GetAsync<JsonDownloadUrlContent>(WebPaths.At(WebPaths.PackageDownload, "campaign", "1", "1"))).content!;
        string address = $"{_server.Address}/{WebPaths.At(WebPaths.Files, place.resourceId)}?filename={place.fileName}";
        // Nothing in this archive had to be changed, so it comes back byte for byte, and the hash
        // that clients check is that of the uploaded file.
        Assert.Equal(archive, await _server.DownloadAsync(address));
        Assert.Equal(XxHash32.HashToUInt32(archive), (uint)place.xxHash32);

        using HttpResponseMessage piece = await _server.SendAsync(new HttpRequestMessage(HttpMethod.Get, address) { Headers = { Range = new RangeHeaderValue(10, 19) } });
        // Bytes 10 to 19 are asked for. The length in Content-Range is that of the whole file,
        // from which a client knows how much is left after an interrupted download.
        Assert.Equal((206, archive.Length), ((int)piece.StatusCode, (int)piece.Content.Headers.ContentRange!.Length!));
        // As an attachment, the file is saved by browsers and not shown.
        Assert.Equal("attachment", piece.Content.Headers.ContentDisposition!.DispositionType);

        await PublishAsync(Info("campaign", version: 2));
        Assert.NotEqual(before, (await _server.GetAsync<JsonListVersionContent>(WebPaths.PackageListVersion)).content!.version);
        // The details have the newest version first, each with its own dependencies: version 2
        // needs nothing, version 1 still needs tank and parts.
        Assert.Equal([(2, ""), (1, "tankparts")], (await _server.GetAsync<ModpackDetail>(WebPaths.At(WebPaths.PackageDetail, "campaign"))).content!.versions
            .Select(static version => (version.version, string.Concat(version.dependencies.Select(static needed => needed.guid)))));
        Assert.Equal(WebCode.PackageNotFound, (await _server.GetAsync<ModpackDetail>(WebPaths.At(WebPaths.PackageDetail, "nothing"))).code);

        // Games that do not know the third version yet still get the second. The first only used up its author's quota.
        await PublishAsync(Info("campaign", version: 3));
        // Expects false, true, true for the versions 1, 2 and 3.
        for (int version = 1; version <= 3; version++)
            Assert.Equal(version > 1, (await _server.GetAsync<JsonDownloadUrlContent>(WebPaths.At(WebPaths.PackageDownload, "campaign", $"{version}", "1"))).state);
    }

    [Fact]
    public async Task Only_its_first_author_adds_versions_and_each_is_higher()
    {
        await PublishAsync(Info("mine", version: 3));
        TestPlayer thief = await _server.RegisterAsync("Thief");
        // A higher version number does not help somebody who is not the author.
        Assert.Contains("somebody else", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(Info("mine", version: 4), thief))).Message);
        // The outer package has a free GUID, but a description two folders further down claims one
        // that is taken. It has to be found there too.
        Assert.Contains("somebody else", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(Zip(Info("theirs"), "deep/in/package.json", "{\"guid\": \"mine\", \"dependencies\": {}}"u8.ToArray()), thief))).Message);
        // A GUID that differs from a taken one in nothing but capital letters would be confused
        // with it.
        Assert.Contains("capital letters", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(Info("Mine"), thief))).Message);
        Assert.Contains("version 3 is already published", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(Info("mine", version: 3)))).Message);
        ModPackageInfo early = Info("early", needs: "mine");
        // The newest version of "mine" is 3, so a package that needs 4 could not be used by
        // anybody yet.
        early.dependencies[0].packageMiniVersion = 4;
        Assert.Contains("publish the newer one first", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(early))).Message);
        // The one row is the first package: none of the refused ones has left anything in the
        // list.
        Assert.Single((await _server.GetAsync<JsonListFullContent>(WebPaths.PackageListFull)).content!.rows);

        // The GUID stays taken when its author is gone, as players still have the package.
        await using (AsyncServiceScope scope = _server.App.Services.CreateAsyncScope())
            await scope.ServiceProvider.GetRequiredService<AccountRemoval>().RemoveAsync(_author.Id);
        Assert.Empty((await _server.GetAsync<JsonListFullContent>(WebPaths.PackageListFull)).content!.rows);
        Assert.Contains("somebody else", (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(Info("mine", version: 4), thief))).Message);
    }

    /// <param name="folder">Some players pack the folder, others only its content. A package inside another one belongs to the outer one.</param>
    [Theory]
    [InlineData("")]
    [InlineData("Design/")]
    [InlineData("Größe/")]
    public async Task What_the_game_has_exported_again_becomes_the_next_version(string folder)
    {
        // The game gives all tanks the same short description. The builder's own one stays until they enter another.
        foreach (string typed in new[] { "With a hatch", "" })
        {
            // Info gives version 1 in both rounds. The package named "mine" was refused for
            // repeating its number, while this one, with the texts of an export, has to come out
            // as version 2.
            ModPackageInfo design = Info("design");
            (design.supportURL, design.description, design.localizedDescription.defaultName) = ("Hullsmith", "DIY Vehicle", "DIY Vehicle");
            // The inner description is an empty object. Were it taken for the package itself,
            // there would be no GUID to publish under.
            await PublishAsync(Zip(design, $"{folder}used/package.json", "{}"u8.ToArray(), folder), _author, typed);
        }

        JsonListFullVersion newest = Assert.Single((await _server.GetAsync<JsonListFullContent>(WebPaths.PackageListFull)).content!.rows).version!;
        // The names in the archive are still in the packer's encoding. Read with another one,
        // "Größe/" would come out differently and GetEntry would find nothing.
        using var archive = new ZipArchive(new MemoryStream(await _server.DownloadAsync($"{_server.Address}/gcs/{newest.resourceId}")), ZipArchiveMode.Read, leaveOpen: false, OldNames);
        using var description = new StreamReader(archive.GetEntry($"{folder}package.json")!.Open());
        ModPackageInfo inside = WebJson.Read<ModPackageInfo>(await description.ReadToEndAsync(TestContext.Current.CancellationToken))!;
        // The new number and the kept description must also stand in the package.json inside the
        // archive, so the server has to rewrite it there and not just in its list.
        Assert.Equal((2, 2, "With a hatch"), (newest.version, inside.modVersion, inside.GetDescription("EN")));
        Assert.Equal("With a hatch", (await _server.GetAsync<ModpackDetail>(WebPaths.At(WebPaths.PackageDetail, "design"))).content!.description);
    }

    /// <summary>
    /// Each row holds the GUID, the extra file and a part of the expected message. The file is
    /// mostly a plain entry name; "bomb", "cut" and "many" also tell the test to build a special
    /// archive.
    /// </summary>
    public static TheoryData<string, string, string> Hostile { get; } = new()
    {
        { "../../saves", "", "GUID" },
        { "CON", "", "GUID" },
        { "a", "../../evil.txt", "escapes" },
        { "a", "C:evil.txt", "not every system" },
        { "a", "aux.txt", "not every system" },
        { "a", "PACKAGE.json", "capital letters" },
        { "a", "bomb", "200-fold" },
        { "a", "cut", "archive" },
        { "a", "b/package.json", "several packages" },
        { "a", "b.modpack", "other packages" },
        { "a", "sources.zip", "needs a name" },
        { "a", "package.zip", "other packages" },
        { "a", "mod.json", "pack it first" },
        { "a", "many", "up to 500 files" }
    };

    [Theory, MemberData(nameof(Hostile))]
    public async Task Hostile_archives_are_refused_by_name(string guid, string file, string reason)
    {
        // The folder "a/" puts the package beside "b/" instead of around it, so neither is the
        // outer one. The prefix "no " turns the description into "no package.json", which leaves
        // the archive without one, so that the extra file decides about the message.
        string folder = file switch { "b/package.json" => "a/", "b.modpack" or "sources.zip" or "package.zip" or "mod.json" or "many" => "no ", _ => "" };
        // 16 MiB of zeros shrink far more than 200-fold. "many" makes 502 entries: 500 empty ones,
        // the extra file and the renamed description.
        byte[] archive = Zip(Info(guid), file is "" or "cut" ? null : file, file switch { "bomb" => new byte[16 << 20], "package.zip" => Zip(Info("b")), _ => [1] }, folder, file == "many" ? 500 : 0);
        // A ZIP has its directory at the end, so half of one has lost it.
        if (file == "cut")
            archive = archive[..(archive.Length / 2)];
        Assert.Contains(reason, (await Assert.ThrowsAsync<BadDataException>(() => PublishAsync(archive, _author))).Message);
        Assert.Empty((await _server.GetAsync<JsonListFullContent>(WebPaths.PackageListFull)).content!.rows);
        // A refused archive must not have left a file behind either.
        Assert.Empty(Directory.GetFiles(_server.Data, "evil*", SearchOption.AllDirectories));
    }

    [Fact]
    public async Task The_link_answers_its_six_questions_in_order()
    {
        for (int i = 0; i < 21; i++)
            await PublishAsync(Info($"p{i:00}", version: 2, brings: $"thing{i}"));
        // One of the 21 packages is blocked after publishing, so 20 remain to be listed.
        await ChangeAsync("p20", static package => package.IsBlocked = true);

        using TestLink link = await TestLink.OpenAsync(_server.App.Services.GetRequiredService<PackageLinkHost>().Port, MessageCodec.UnpackWorkshop);
        // The first asks with version 1 although version 2 is published, the second for a package
        // that does not exist.
        ModPackageFileMeta old = new() { Guid = "p01", Version = 1, Platform = Platform.PlatformWin64 }, missing = new() { Guid = "none", Platform = Platform.PlatformWin64 };
        // Eight messages for six kinds of question: the list and the address of a file are asked
        // for twice, once with and once without a result. The answers below are read in the same
        // order, so both must be changed together.
        WireRecord[] questions =
        [
            new CmdQueryModPackage { ClientMeta = Client, Page = 1 }, new CmdQueryModPackage { ClientMeta = Client, Keyword = "NAME OF P07" },
            new CmdQueryUpgrade { FileMetas = { old, missing } }, new CmdQueryBlockModPackage { ClientMeta = Client }, new CmdQueryModPackageFromMetas { ClientMeta = Client, FileMetas = { old, missing } },
            new CmdQuerySharedContent { ClientMeta = Client, SharedContents = { new SharedContent { Guid = "thing3", Version = 5 }, new SharedContent { Guid = "thing4", Version = 1 } } },
            new CmdQueryModPackageUrl { FileMeta = missing }, new CmdQueryModPackageUrl { FileMeta = old }
        ];
        // Ask until the link has loaded the new list, which it does several times a second.
        do
            link.Send(new CmdQueryBlockModPackage { ClientMeta = Client });
        while (link.Next<RspQueryBlockModPackage>().Guids.Count == 0);
        // Everything is sent before the first answer is read, so the link must keep the order by
        // itself.
        link.Send(questions);

        RspQueryModPackage page = link.Next<RspQueryModPackage>();
        // Pages count from 0. The 20 packages fit on page 0, so page 1 is empty and the last page
        // is 0.
        Assert.Equal((0, 0), (page.MaxPage, page.ModPackageInfos.Count));
        // The keyword is in capitals and the name, "Name of p07", is not: the search ignores case.
        Assert.Equal("p07", Assert.Single(link.Next<RspQueryModPackage>().ModPackageInfos).FileMeta!.Guid);
        // The old package is answered with its version 2, the missing one is left out.
        Assert.Equal(2, Assert.Single(link.Next<RspQueryUpgrade>().FileMetas).Version);
        Assert.Equal(["p20"], link.Next<RspQueryBlockModPackage>().Guids);
        Assert.Single(link.Next<RspQueryModPackageFromMetas>().ModPackageInfos);
        // Info gives contents version 5. thing3 is asked for with 5 and found; thing4 is asked for
        // with 1 and is not, although a higher version exists.
        Assert.Equal("p03", Assert.Single(link.Next<RspQuerySharedContent>().ModPackageInfos).FileMeta!.Guid);
        RspQueryModPackageUrl nothing = link.Next<RspQueryModPackageUrl>(), found = link.Next<RspQueryModPackageUrl>();
        // The answer repeats the GUID, so that the game knows which of its questions has failed.
        Assert.Equal((ErrorCode.ErrorCodeFileNotFound, "none"), (nothing.ErrorCode, nothing.FileMeta!.Guid));
        // The address must work as it stands, and the hash must be that of the file behind it.
        Assert.Equal(found.Hash, XxHash32.HashToUInt32(await _server.DownloadAsync(found.Url)));
    }

    [Fact]
    public async Task What_does_not_fit_into_one_message_of_the_link_is_on_the_next_page()
    {
        for (int i = 0; i < 20; i++)
        {
            ModPackageInfo wordy = Info($"w{i:00}");
            // The character takes three bytes in UTF-8, so name and description come to 12,000
            // bytes each.
            wordy.modName = wordy.description = new string('字', 4000);
            // Nobody has published these 50 packages. That does not stop the publication; an
            // existing package in too low a version does.
            wordy.dependencies.AddRange(Enumerable.Range(0, 50).Select(static n => new ModPackageDependencyData { packageGuid = $"{n:00}-{new string('x', 50)}", packageMiniVersion = 1 }));
            await PublishAsync(wordy);
        }

        using TestLink link = await TestLink.OpenAsync(_server.App.Services.GetRequiredService<PackageLinkHost>().Port, MessageCodec.UnpackWorkshop);
        HashSet<string> seen;
        do
        {
            // Each round starts over, as the link may still have an older list with fewer
            // packages. Adding up several rounds could hide a package that is missing from the
            // pages of one list.
            seen = [];
            int last = 0;
            // The first answer tells the number of the last page, which is itself asked for: with
            // a MaxPage of 2, pages 0, 1 and 2 are read.
            for (int page = 0; page <= last; page++)
            {
                link.Send(new CmdQueryModPackage { ClientMeta = Client, Page = page });
                RspQueryModPackage answer = link.Next<RspQueryModPackage>();
                last = answer.MaxPage;
                seen.UnionWith(answer.ModPackageInfos.Select(static info => info.FileMeta!.Guid));
            }
        }
        while (seen.Count < 20);
        Assert.Equal(Enumerable.Range(0, 20).Select(static i => $"w{i:00}"), seen.Order());

        // Games load the whole list; only players who look at a package get its full text.
        Assert.All((await _server.GetAsync<JsonListFullContent>(WebPaths.PackageListFull)).content!.rows, static row => Assert.Equal(1000, row.main!.description!.defaultName.Length));
        // The list had cut the same text to 1000 characters.
        Assert.Equal(4000, (await _server.GetAsync<ModpackDetail>(WebPaths.At(WebPaths.PackageDetail, "w00"))).content!.description.Length);
    }

    /// <summary>
    /// A dependency accepts any version from 1 on, unless a test raises it. The author is made up,
    /// so that a test can see that the server does not believe it.
    /// </summary>
    private static ModPackageInfo Info(string guid, int version = 1, string? needs = null, string? brings = null) => new()
    {
        guid = guid,
        modName = $"Name of {guid}",
        modVersion = version,
        buildTarget = "Universal",
        author = "Somebody famous",
        dependencies = needs is null ? [] : [new ModPackageDependencyData { packageGuid = needs, packageMiniVersion = 1 }],
        contents = brings is null ? [] : [new PackageContent { kind = PackageContent.Vehicle, guid = brings, version = 5, name = brings }]
    };

    /// <summary>
    /// Packs the description into the folder and an extra file beside it, whose name is used as it
    /// is, without the folder. Whoever names a file must give its content too. Empty files are
    /// called 0, 1, 2 and so on.
    /// </summary>
    private static byte[] Zip(ModPackageInfo info, string? file = null, byte[]? content = null, string folder = "", int emptyFiles = 0)
    {
        var bytes = new MemoryStream();
        // The directory is written on closing, so the bytes are taken after this block. That
        // closes the MemoryStream too, but ToArray still works.
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create, leaveOpen: false, OldNames))
        {
            using (Stream entry = zip.CreateEntry($"{folder}package.json").Open())
                entry.Write(Encoding.UTF8.GetBytes(WebJson.Write(info)));
            if (file is not null)
            {
                using Stream entry = zip.CreateEntry(file).Open();
                entry.Write(content);
            }

            for (int i = 0; i < emptyFiles; i++)
                zip.CreateEntry($"{i}");
        }

        return bytes.ToArray();
    }

    /// <summary>
    /// Returns the packed bytes, so that a test can compare them with the download.
    /// </summary>
    private Task<byte[]> PublishAsync(ModPackageInfo info, TestPlayer? by = null) => PublishAsync(Zip(info), by ?? _author);

    private async Task<byte[]> PublishAsync(byte[] archive, TestPlayer by, string description = "")
    {
        // The same file is overwritten by each upload, so a test must wait for one publication
        // before it starts the next.
        string file = Path.Combine(_server.Data, "upload");
        await File.WriteAllBytesAsync(file, archive);
        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        await scope.ServiceProvider.GetRequiredService<Publisher>().PublishAsync(by.Id, file, "Universal_upload.modpack", new PublishForm { Description = description });
        return archive;
    }

    /// <summary>
    /// Changes a package behind the server's back. It must have been published, as otherwise the
    /// change gets null.
    /// </summary>
    private async Task ChangeAsync(string guid, Action<Package> change)
    {
        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
        change((await db.Set<Package>().FindAsync(guid))!);
        await db.SaveChangesAsync();
        // The catalogue keeps its list until it is told to load it again. This comes after saving,
        // since a list loaded earlier would still hold the old state.
        scope.ServiceProvider.GetRequiredService<Catalogue>().Invalidate();
    }
}
