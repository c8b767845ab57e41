/*
 * Checks how the social tabs turn token amounts, chat times, ages of posts and ends of events into
 * text. No game or server is started; the formatters are called directly, and expected texts come
 * from LocalizationManager where they depend on the language.
 */
using System.Globalization;
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.UI.Network;

/// <summary>The texts of the social tabs.</summary>
public sealed class SocialTextTests
{
    /// <summary>
    /// A fixed moment, handed to the formatters, keeps ages independent of the clock.
    /// </summary>
    private static readonly DateTimeOffset Now = new(2026, 12, 27, 12, 0, 0, TimeSpan.Zero);

    [Theory]
    [InlineData(0.1f, "0.1")]
    [InlineData(3, "3")]
    [InlineData(12.5f, "12.5")]
    public void Tokens(float value, string text) => Assert.Equal(text, SocialAccountComponent.FormatToken(value));

    [Fact]
    public void Times_of_lines_are_in_UTC_if_they_do_not_say()
    {
        // FormatChatTime takes no current time, so this test uses the real clock. Today's line
        // shows only the time, one from three days ago also the date.
        DateTime now = DateTime.UtcNow, old = now.AddDays(-3);
        Assert.Equal(now.ToLocalTime().ToString("HH:mm", CultureInfo.InvariantCulture), SocialUIUtil.FormatChatTime(now.ToString("yyyy-MM-ddTHH:mm:ss", CultureInfo.InvariantCulture)));
        Assert.Equal(old.ToLocalTime().ToString("MM-dd HH:mm", CultureInfo.InvariantCulture), SocialUIUtil.FormatChatTime(old.ToString("O", CultureInfo.InvariantCulture)));
        Assert.Equal(["", "", ""], new[] { null, "", "soon" }.Select(SocialUIUtil.FormatChatTime));
    }

    /// <summary>
    /// Units are rounded down, so the number is 1 wherever one is shown: 90 seconds are 1 minute,
    /// 61 minutes 1 hour, 47 hours 1 day. A time 30 seconds ahead counts as just now.
    /// </summary>
    [Theory]
    [InlineData(-30, "TimeJustNow")]
    [InlineData(59, "TimeJustNow")]
    [InlineData(90, "TimeMinAgoFmt")]
    [InlineData(61 * 60, "TimeHourAgoFmt")]
    [InlineData(47 * 3600, "TimeDayAgoFmt")]
    public void Ages_of_posts(int seconds, string key)
    {
        string text = SocialCommunityComponent.FormatRelativeTime(Now.AddSeconds(-seconds).ToString("O"), Now);
        Assert.Equal(LocalizationManager.Format(key, 1), text);
    }

    /// <summary>
    /// This post is 37 days old.
    /// </summary>
    [Fact]
    public void Old_posts_have_a_date() => Assert.Equal("2026-11-20", SocialCommunityComponent.FormatRelativeTime("2026-11-20T12:00:00Z", Now));

    [Fact]
    public void Events_count_begun_days()
    {
        // 25 hours are one full day and a begun second one, hence 2. An event that ends exactly
        // now is over.
        Assert.Equal(LocalizationManager.Format("EventEndsInFmt", 2), SocialEventsComponent.FormatRemaining(Now.AddHours(25).ToString("O"), Now));
        Assert.Equal(LocalizationManager.Get("EventEnded"), SocialEventsComponent.FormatRemaining(Now.ToString("O"), Now));
    }
}
