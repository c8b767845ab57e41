/*
 * Tests the parts that guard the servers: signed join tickets, the rate limiter, the filter for
 * banned words and the dump of messages for debugging. The tests share only the signing key and
 * pass the time in as a number, so that limits can be checked to the second or tick without
 * waiting.
 */
using System.Text;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using GServerSharedLibs.Message;
using GServerSharedLibs.Security;
using GServerSharedLibs.Text;
using Xunit;

namespace Vantrel.Tests;

public sealed class SecurityTests
{
    /// <summary>
    /// Also the default key of the theory below, so that only a row which names another key fails
    /// on the signature.
    /// </summary>
    private const string Secret = "between servers";

    /// <summary>
    /// The second of expiry is already too late: 999 is valid and 1000 is not. An empty container
    /// skips that comparison, and "Here" against "here" shows that case counts.
    /// </summary>
    [Theory]
    [InlineData(JoinTicketResult.Valid, 7, "here", 999)]
    [InlineData(JoinTicketResult.Valid, 7, "", 999)]
    [InlineData(JoinTicketResult.Expired, 7, "here", 1000)]
    [InlineData(JoinTicketResult.RoomMismatch, 8, "here", 999)]
    [InlineData(JoinTicketResult.ContainerMismatch, 7, "Here", 999)]
    [InlineData(JoinTicketResult.BadSignature, 7, "here", 999, "guessed")]
    public void A_ticket_is_good_for_one_room_and_time(JoinTicketResult result, uint room, string container, long now, string secret = Secret)
    {
        byte[] ticket = JoinTicketUtil.Sign(new JoinTicketPayload { RoomUid = 7, ExpireAtUnixSeconds = 1000, UserRole = 2, UserToken = "u1", NickName = "Żółw", ContainerGuid = "here" }, Secret);
        Assert.Equal(result, JoinTicketUtil.Verify(ticket, secret, room, container, now, out JoinTicketPayload payload));
        if (result == JoinTicketResult.Valid)
            Assert.Equal(("u1", "Żółw", 2), (payload.UserToken, payload.NickName, payload.UserRole));
    }

    [Fact]
    public void A_ticket_altered_or_cut_anywhere_is_refused()
    {
        byte[] ticket = JoinTicketUtil.Sign(new JoinTicketPayload { RoomUid = 7, ExpireAtUnixSeconds = 1000, NickName = new string('n', 600) }, Secret);
        // The nickname of 600 letters is cut to 512 bytes, which makes 564 bytes in all.
        Assert.Equal(14 + 2 + 2 + 512 + 2 + 32, ticket.Length);
        for (int i = 0; i < ticket.Length; i++)
        {
            // A fresh copy for each position, so that exactly one byte differs from the signed
            // ticket.
            byte[] altered = [.. ticket];
            altered[i] ^= 1;
            Assert.Equal(JoinTicketResult.BadSignature, JoinTicketUtil.Verify(altered, Secret, 7, "", 0, out _));
            // Runs from an empty ticket to one that lacks its last byte. Only the refusal matters
            // here, not which reason is given.
            Assert.NotEqual(JoinTicketResult.Valid, JoinTicketUtil.Verify(ticket.AsSpan(0, i), Secret, 7, "", 0, out _));
        }

        Assert.Empty(JoinTicketUtil.Sign(new JoinTicketPayload(), ""));
    }

    [Fact]
    public void Who_sends_too_much_is_refused_and_then_dropped()
    {
        // Two seconds of burst allow 20 messages and 2000 bytes at once.
        var limiter = new ConnectionRateLimiter(messagesPerSecond: 10, bytesPerSecond: 1000, burstSeconds: 2, violationsBeforeDrop: 3);
        // Twenty messages of 100 bytes use up both allowances at time 0, so the next one is the
        // first refusal.
        for (int i = 0; i < 20; i++)
            Assert.True(limiter.TryConsume(1, 100, 0, out _));

        Assert.False(limiter.TryConsume(1, 100, 0, out bool drop));
        Assert.False(drop);
        // Connection 2 has its own allowance. One message may take all 2000 bytes, after which a
        // single byte is too much.
        Assert.True(limiter.TryConsume(2, 2000, 0, out _));
        Assert.False(limiter.TryConsume(2, 1, 0, out _));

        // An accepted message forgives one refusal.
        Assert.True(limiter.TryConsume(1, 100, TimeSpan.TicksPerSecond / 10, out _));
        // The tenth of a second gave back one message and 100 bytes, which the accepted message
        // has spent. The clock stands still in this loop, so all three are refused, and the last
        // one asks for the drop.
        for (int i = 0; i < 3; i++)
            Assert.False(limiter.TryConsume(1, 100, TimeSpan.TicksPerSecond / 10, out drop));
        Assert.True(drop);

        // Rates of zero switch the limiter off, whatever the other two numbers are.
        var open = new ConnectionRateLimiter(0, 0, 2, 1);
        Assert.False(open.IsEnabled);
        Assert.True(open.TryConsume(1, int.MaxValue, 0, out _));
    }

    /// <summary>
    /// The search reports overlapping words, but the mask does not: in "abc" both "ab" and "bc" are
    /// found, yet only "ab" is covered and the "c" stays. Case and spaces must match exactly.
    /// </summary>
    [Theory]
    [InlineData("ab bc", "abc", "**c", "ab bc")]
    [InlineData("abcd cd", "xabcd", "x****", "abcd cd")]
    [InlineData("cat", "Cat c at", "Cat c at", "")]
    [InlineData("cat", "", "", "")]
    public void Banned_words_are_masked_exactly_as_written(string words, string text, string masked, string found)
    {
        var search = new AhoCorasick();
        search.Build(words.Split(' '));
        Assert.Equal(found, string.Join(' ', search.Search(text)));
        Assert.Equal(masked, new Censor(words.Split(' ')).Filter(text));
        Assert.Equal(found.Length > 0, search.ContainsAny(text));
    }

    /// <summary>
    /// The list of banned words also matches inside other words. Names of places, vehicles and things that contain a rude word must stay
    /// readable.
    /// </summary>
    [Fact]
    public void Harmless_words_are_left_alone()
    {
        // Registered before the service is created, so that errors logged through it are dropped.
        IService<LogService>.AddService<QuietLog>();
        var service = new CensorService();
        string harmless = "Scunthorpe assassin class snigger cocktail Dickicht подстрахуй колебать барсука podsłuchuj salopette 妈妈的 시발점 shiitake retarder";
        Assert.Equal(harmless, service.CensorWord(harmless));
        Assert.True(service.HasCensorWord("What an asshole!"));
        // The mask is as long as the word, and the punctuation next to it stays.
        Assert.Equal("What an *******!", service.CensorWord("What an asshole!"));
        Assert.Equal("", service.CensorWord(null));
        Assert.False(service.HasCensorWord(null));
    }

    [Fact]
    public void A_dump_shows_no_secret()
    {
        var text = new StringBuilder();
        MessageDebugHelper.BuildPropertiesString(new Login(), text, "");
        Assert.Contains("User: ann", text.ToString());
        Assert.DoesNotContain("hunter2", text.ToString());
    }

    /// <summary>
    /// The list holds a null, so the dump must also get past an empty element. The value under
    /// Hidden is the one that may not appear.
    /// </summary>
    private sealed class Login
    {
        public string User { get; } = "ann";
        [Hidden] public string Password { get; } = "hunter2";
        public List<Login?> Others { get; } = [null];
    }
}
