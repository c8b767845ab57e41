/*
 * Lets a second reader and writer of protobuf, the script protobuf/workshop.js, check the server's
 * encoding in both directions. The packed answer goes to it as a Base64 argument. Its first line
 * of output holds a number and the decoded record as JSON, its second a record that it has encoded
 * itself, for Wire to read, so the lines must be taken in this order.
 */
using System.Text.Json.Nodes;
using Vantrel.Server;
using WorkshopNetwork.Common;
using WorkshopNetwork.Lobby;
using Xunit;

namespace Vantrel.Tests;

public sealed class ProtobufCompatibilityTests
{
    [Fact]
    public async Task Another_reader_of_the_format_agrees_about_the_workshops_records()
    {
        var answer = new RspQueryModPackage
        {
            ErrorCode = ErrorCode.ErrorCodeSuccess,
            MaxPage = 4,
            ModPackageInfos =
            {
                new ModPackageQueryInfo
                {
                    // The values go beyond single bytes: these letters take two each in UTF-8, and
                    // as varints 300 takes two bytes and int.MaxValue five.
                    DisplayName = "Жук",
                    FileMeta = new ModPackageFileMeta { Guid = "bug", Version = 300, Platform = Platform.PlatformWin64 },
                    FileSize = int.MaxValue,
                    Dependencies = { new SharedContent { Guid = "parts", Version = 1 } }
                }
            }
        };
        using ReferencePeer judge = ReferencePeer.Start("protobuf/workshop.js", Convert.ToBase64String(MessageCodec.Pack(answer)));
        // Splits at the first blank alone, as the JSON may hold more of them.
        string[] heard = (await judge.Says.ReadLineAsync(TestContext.Current.CancellationToken))!.Split(' ', 2);
        JsonNode expected = JsonNode.Parse("""
            {"errorCode":1,"maxPage":4,"modPackageInfos":[{"displayName":"Жук","fileMeta":{"guid":"bug","version":300,"platform":1},"fileSize":2147483647,"dependencies":[{"guid":"parts","version":1}]}]}
            """)!;
        // DeepEquals ignores the order of properties. On failure the whole line is shown.
        Assert.True(heard[0] == "102" && JsonNode.DeepEquals(expected, JsonNode.Parse(heard[1])), string.Join(' ', heard));

        CmdQueryModPackage question = Wire.Read<CmdQueryModPackage>(Convert.FromBase64String((await judge.Says.ReadLineAsync(TestContext.Current.CancellationToken))!));
        Assert.Equal(("RU", Platform.PlatformWin64, EngineVersion.EngineVersionQuelt6, 3, "Танк"),
            (question.ClientMeta!.ClientLang, question.ClientMeta.Platform, question.ClientMeta.EngineVersion, question.Page, question.Keyword));
    }
}
