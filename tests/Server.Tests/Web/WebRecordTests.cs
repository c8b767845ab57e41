/*
 * Checks the helpers of the web API without a server: reading JSON with nulls into records,
 * filling values into paths, and wrapping JSON in an encrypted envelope and back.
 */
using Xunit;

namespace Vantrel.Tests;

public sealed class WebRecordTests
{
    [Fact]
    public void A_null_leaves_the_default_where_the_record_has_no_place_for_it()
    {
        ServerResponse<FriendListContent> reply = WebJson.Read<ServerResponse<FriendListContent>>(
            """{"state":true,"code":0,"message":null,"content":{"friends":[{"id":"7","nickName":null},{"id":null}],"pagination":null,"unknown":1}}""")!;

        Assert.Null(reply.message);
        Assert.Equal(["7:", ":"], reply.content!.friends.Select(static friend => $"{friend.id}:{friend.nickName}"));
        // The JSON has null for the pagination. Reading through it would throw if that null had
        // replaced the record's default.
        Assert.Equal(0, reply.content.pagination.total);
    }

    /// <summary>
    /// The slash in "a b/c" becomes %2F, so that the value stays one segment of the path.
    /// </summary>
    [Theory]
    [InlineData(WebPaths.StatsVehicleRow, "BattleStats/7/vehicles/a%20b%2Fc")]
    [InlineData(WebPaths.StatsSummary, "BattleStats/7/summary")]
    public void Paths_take_escaped_values_in_order(string path, string filled) =>
        Assert.Equal(filled, path.Contains("vehicleGuid") ? WebPaths.At(path, "7", "a b/c") : WebPaths.At(path, "7"));

    [Fact]
    public void What_was_wrapped_comes_out_again_and_nothing_else_counts_as_wrapped()
    {
        var envelope = new WebEnvelope(WebEnvelope.DefaultKey, WebEnvelope.DefaultIv);
        Assert.True(WebEnvelope.IsEnvelope(envelope.WrapJson("""{"name":"Жук"}"""), out string? wrapped));
        Assert.Equal("""{"name":"Жук"}""", envelope.DecryptFromBase64(wrapped));
        Assert.Equal(envelope.WrapJson(null), envelope.WrapJson(""));

        // None of these has a filled _enc at the top of an object: it is absent, nested, empty,
        // inside an array or a bare string.
        foreach (string other in new[] { "", "{}", """{"state":true}""", """{"content":{"_enc":"x"}}""", """{"_enc":""}""", """["_enc"]""", "\"_enc\"" })
            Assert.False(WebEnvelope.IsEnvelope(other, out _), other);

        var otherKey = new WebEnvelope(new string('k', 32), WebEnvelope.DefaultIv);
        // A wrong key and malformed Base64 both end in BadDataException, so callers have one type
        // to catch.
        Assert.Throws<BadDataException>(() => otherKey.DecryptFromBase64(wrapped));
        Assert.Throws<BadDataException>(() => envelope.DecryptFromBase64("no base64!"));
    }
}
