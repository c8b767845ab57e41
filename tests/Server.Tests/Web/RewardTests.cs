/*
 * Runs the daily check-in on a fake clock, which the server gets as its TimeProvider, so that four
 * evenings pass at once.
 */
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Time.Testing;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class RewardTests
{
    [Fact]
    public async Task Each_evening_counts_by_the_clock_of_the_host_also_when_no_more_tokens_fit()
    {
        var time = new FakeTimeProvider(new DateTimeOffset(2027, 6, 1, 19, 30, 0, TimeSpan.FromHours(-4)));
        time.SetLocalTimeZone(TimeZoneInfo.CreateCustomTimeZone("coast", TimeSpan.FromHours(-4), "coast", "coast"));
        await using TestServer server = await TestServer.StartAsync(services => services.AddSingleton<TimeProvider>(time), "--Rewards:TokensPerCheckIn", "1", "--Rewards:MostTokens", "2");
        TestPlayer player = await server.RegisterAsync("Regular");
        await using AsyncServiceScope scope = server.App.Services.CreateAsyncScope();
        Rewards rewards = scope.ServiceProvider.GetRequiredService<Rewards>();

        // The player checks in each evening by the server's local time. By UTC, every other check-in is already on the next day.
        foreach (int hours in new[] { 25, 23, 25, 23 })
        {
            // The local days are 1, 2, 3 and 4 June; by UTC they would be 1, 3, 3 and 5 June,
            // which would break the row.
            await rewards.CheckInAsync(player.Id);
            time.Advance(TimeSpan.FromHours(hours));
        }

        CheckInStatus status = await rewards.StatusAsync(player.Id);
        // It is now 5 June, without a check-in yet, but the row of 4 still stands. Four check-ins
        // at 1 token each meet the limit of 2.
        Assert.Equal((false, 4, 2f), (status.hasCheckedInToday, status.consecutiveDays, status.todayTokens!.netTokens));
    }
}
