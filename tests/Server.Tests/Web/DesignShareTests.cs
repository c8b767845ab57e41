/*
 * Checks how maps and vehicle designs are shared: uploaded for a code, found and downloaded by it,
 * voted on, and refused if malformed or too large. Two ways in are covered, JSON with the design
 * in base64 and binary records, which go through SendAsync at the end of the class. Every test
 * case gets its own server and one registered author. Requests sent through the server itself,
 * without a player, are those of guests.
 */
using System.Net.Http.Headers;
using System.Text;
using Microsoft.EntityFrameworkCore;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Options;
using Network.Lobby;
using Vantrel.Server;
using WorkshopNetwork.Common;
using WorkshopNetwork.Lobby;
using Xunit;

namespace Vantrel.Tests;

public sealed class DesignShareTests : IAsyncLifetime
{
    /// <summary>
    /// A small design that the server accepts: a name and one rule without a parent. The refused
    /// designs further down each break something about this form.
    /// </summary>
    private const string Map = """{"guid":"m1","definedName":"Тихая гавань","rules":[{"ruleGuid":"a","itemGuid":"barn"}]}""";

    private TestServer _server = null!;
    private TestPlayer _author = null!;

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.StartAsync();
        _author = await _server.RegisterAsync("Author");
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    [Fact]
    public async Task A_code_brings_the_design_back_as_it_was_to_guests_too()
    {
        string payload = Convert.ToBase64String(Encoding.UTF8.GetBytes(Map));
        string code = (await _author.PostAsync<ShareCodeResponse>(WebPaths.UploadMap, new Base64UploadRequest { base64 = payload })).content!.shareCode;
        // Moves each character from the range that starts at '!' to the full-width one that starts
        // at U+FF01, so 'a' (U+0061) becomes U+FF41. The search has to undo this, the lower case
        // and the spaces around the code.
        string wide = string.Concat(code.ToLowerInvariant().Select(static letter => (char)(letter - '!' + '\uFF01')));   // as Asian keyboards may write it
        string url = (await _server.PostAsync<UserDefineInfo>(WebPaths.SearchMap, new ShareIdRequest { shareId = $" {wide} " })).content!.url;
        // The download is the base64 text as it was uploaded, not the decoded map.
        Assert.Equal(payload, Encoding.ASCII.GetString(await _server.DownloadAsync(url)));

        // A map's code does not work for vehicles.
        Assert.False((await _server.PostAsync<UserDefineInfo>(WebPaths.SearchDesign, new ShareIdRequest { shareId = code })).state);
        // The one successful fetch above counts as a download. Neither the refused search nor this
        // listing adds to it, as the next line still expects 1.
        Assert.Equal(("Тихая гавань", code, 1), Describe((await _server.GetAsync<MapShareBrowseContent>(WebPaths.NewestMaps)).content!.userDefines));
        Assert.Equal(("Тихая гавань", code, 1), Describe((await _server.PostAsync<MapShareSearchContent>(WebPaths.SearchMapsByName, new MapShareSearchByNameRequest { definedName = "ГАВАНЬ" })).content!.resUserDefines));

        await OperatorPipe.AskAsync(_server.Data, ["remove", code.ToLowerInvariant()]);
        Assert.Empty((await _server.GetAsync<MapShareBrowseContent>(WebPaths.NewestMaps)).content!.userDefines);
    }

    [Fact]
    public async Task Of_many_designs_at_once_no_more_stay_than_a_player_has_room_for()
    {
        // IOptions hands out one shared instance, so the running server sees this change. It has
        // to come before the uploads.
        _server.App.Services.GetRequiredService<IOptions<FileSettings>>().Value.MostPerPlayer = 1;
        // The spaces make the payload about 400,000 characters long in base64, so two fit into 1
        // << 20 bytes and eight do not.
        string payload = Convert.ToBase64String(Encoding.UTF8.GetBytes(Map + new string(' ', 300_000)));
        // All uploads start together, so that several may check for room before any of them has
        // been stored.
        await Task.WhenAll(Enumerable.Range(0, 8).Select(_ => _author.PostAsync<ShareCodeResponse>(WebPaths.UploadMap, new Base64UploadRequest { base64 = payload })));

        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        List<StoredFile> kept = await scope.ServiceProvider.GetRequiredService<ServerDb>().Set<StoredFile>().ToListAsync(TestContext.Current.CancellationToken);
        Assert.InRange(kept.Sum(static file => file.Size), 0, 1 << 20);
        // Files and rows have to match: an upload that does not stay may leave neither a file
        // without a row nor a row without a file.
        Assert.Equal(kept.Count, Directory.GetFiles(Path.Combine(_server.Data, "files"), "*", SearchOption.AllDirectories).Length);
    }

    /// <summary>
    /// Besides bad base64 and missing, empty or mistyped parts, the cases cover a guid that is a
    /// path out of its folder, a rule that is its own parent, two rules that are each other's
    /// parent, and two rules with the same ruleGuid.
    /// </summary>
    [Theory]
    [InlineData("no base64!")]
    [InlineData("""{"definedName":"x"}""")]
    [InlineData("""{"definedName":"x","rules":[]}""")]
    [InlineData("""{"definedName":"","rules":[{"ruleGuid":"a","itemGuid":"i"}]}""")]
    [InlineData("""{"definedName":"x","guid":"../../saves","rules":[{"ruleGuid":"a","itemGuid":"i"}]}""")]
    [InlineData("""{"definedName":"x","rules":[{"ruleGuid":"a","itemGuid":"i","parentRuleGuid":"a"}]}""")]
    [InlineData("""{"definedName":"x","rules":[{"ruleGuid":"a","itemGuid":"i","parentRuleGuid":"b"},{"ruleGuid":"b","itemGuid":"i","parentRuleGuid":"a"}]}""")]
    [InlineData("""{"definedName":"x","rules":[{"ruleGuid":"a","itemGuid":"i"},{"ruleGuid":"a","itemGuid":"i"}]}""")]
    [InlineData("""{"definedName":"x","rules":7}""")]
    public async Task Designs_that_no_game_could_open_are_refused(string design)
    {
        // Only JSON is encoded. The first case goes out as it is, so that decoding it fails.
        string payload = design[0] == '{' ? Convert.ToBase64String(Encoding.UTF8.GetBytes(design)) : design;
        Assert.Equal(WebCode.BadRequest, (await _author.PostAsync<ShareCodeResponse>(WebPaths.UploadDesign, new Base64UploadRequest { base64 = payload })).code);
    }

    [Fact]
    public async Task Records_are_listed_voted_on_and_fetched()
    {
        var design = new RoomUserDefined { DefinedName = "Guardsman", Guid = "g", Rules = { new RoomUserDefinedRule { RuleGuid = "a", ItemGuid = "hull" } } };
        // The name given here is false on purpose: the list below has to show "Author", the
        // nickname of the account that uploaded.
        var upload = new CmdUploadUgc { BinaryFile = Wire.Write(design), UgcType = EUgcType.EUgcTypeVehicle, AuthorNickName = "Somebody else" };
        Assert.Equal(ErrorCode.ErrorCodeInvalidUser, (await SendAsync<CmdUploadUgc, RspUploadUgc>(WebPaths.UgcUpload, upload, null)).ErrorCode);
        string code = (await SendAsync<CmdUploadUgc, RspUploadUgc>(WebPaths.UgcUpload, upload, _author)).ShareCode;

        var huge = new RoomUserDefined { DefinedName = "Maus", Guid = "m" };
        // The rules are well-formed and differ in their guids, so only their number, 5001, is left
        // as a reason to refuse.
        huge.Rules.AddRange(Enumerable.Range(0, 5001).Select(static number => new RoomUserDefinedRule { RuleGuid = $"{number}", ItemGuid = "hull" }));
        Assert.Equal(ErrorCode.ErrorCodeOverSizeLimit, (await SendAsync<CmdUploadUgc, RspUploadUgc>(WebPaths.UgcUpload, new CmdUploadUgc { BinaryFile = Wire.Write(huge), UgcType = EUgcType.EUgcTypeVehicle }, _author)).ErrorCode);

        TestPlayer voter = await _server.RegisterAsync("Voter");
        // One player votes three times. The like replaces the dislike and its repetition adds
        // nothing, which leaves 1 like and 0 dislikes. The e-mail address is the author's and does
        // not match the token.
        foreach (EVoteType vote in new[] { EVoteType.EVoteTypeDislike, EVoteType.EVoteTypeLike, EVoteType.EVoteTypeLike })
            await SendAsync<CmdVote, RspVote>(WebPaths.UgcVote, new CmdVote { Guid = code, VoteType = vote, Email = _author.Email }, voter);
        UgcInfo info = Assert.Single((await SendAsync<CmdQueryUgc, RspQueryUgc>(WebPaths.UgcQuery, new CmdQueryUgc { QueryType = EUgcQueryType.EUgcQueryTypeTopLikes, UgcType = EUgcType.EUgcTypeAny }, null)).UgcInfos);
        Assert.Equal(("Guardsman", "Author", 1, 0), (info.DefinedName, info.Author, info.LikeCount, info.DislikeCount));

        // The keyword names the author in all three queries. Only the token decides whose designs
        // are listed, so the voter gets none and a guest gets an error.
        var own = new CmdQueryUgc { QueryType = EUgcQueryType.EUgcQueryTypeOwn, UgcType = EUgcType.EUgcTypeAny, Keyword = _author.Email };
        Assert.Single((await SendAsync<CmdQueryUgc, RspQueryUgc>(WebPaths.UgcQuery, own, _author)).UgcInfos);
        Assert.Empty((await SendAsync<CmdQueryUgc, RspQueryUgc>(WebPaths.UgcQuery, own, voter)).UgcInfos);
        Assert.Equal(ErrorCode.ErrorCodeInvalidUser, (await SendAsync<CmdQueryUgc, RspQueryUgc>(WebPaths.UgcQuery, own, null)).ErrorCode);

        RspQueryUgcRemotePath place = await SendAsync<CmdQueryUgcRemotePath, RspQueryUgcRemotePath>(WebPaths.UgcRemotePath, new CmdQueryUgcRemotePath { ShareCode = code }, null);
        Assert.Equal(upload.BinaryFile, await _server.DownloadAsync($"{place.Url}/{place.RemotePath}"));
        Assert.Equal(ErrorCode.ErrorCodeShareCodeNotExist, (await SendAsync<CmdQueryUgcRemotePath, RspQueryUgcRemotePath>(WebPaths.UgcRemotePath, new CmdQueryUgcRemotePath { ShareCode = "NONE" }, null)).ErrorCode);
    }

    private static (string?, string?, int) Describe(List<MapShareBrowseItem> items)
    {
        MapShareBrowseItem item = Assert.Single(items);
        return (item.DefineName, item.ShareCode, item.DownloadCount);
    }

    /// <summary>
    /// Sends a binary command and reads the binary reply. The token travels inside the command and
    /// not in a header, so it is set before writing, and a command used again gets the account of
    /// each new sender. DownloadAsync throws on a failed HTTP status, so the refusals that tests
    /// expect have to arrive as an ErrorCode in a normal reply.
    /// </summary>
    private async Task<TReply> SendAsync<TCommand, TReply>(string path, TCommand command, TestPlayer? who) where TCommand : WireRecord, IUserAccountCommand where TReply : WireRecord, new()
    {
        command.UserAccount = new UserAccount { AccessToken = who?.Tokens.accessToken ?? "" };
        var content = new ByteArrayContent(Wire.Write(command)) { Headers = { ContentType = new MediaTypeHeaderValue("application/x-protobuf") } };
        return Wire.Read<TReply>(await _server.DownloadAsync($"{_server.Address}/{path}", content));
    }
}
