/*
 * Founds a clan through the server's own service, then writes further members straight into the
 * database, which spares a test from registering each of them.
 */
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;

namespace Vantrel.Tests;

internal static class ClanSetup
{
    /// <summary>Founds a clan, and fills it up to this number of members.</summary>
    public static async Task<string> FoundAsync(TestServer server, TestPlayer leader, string name, int members = 1)
    {
        await using AsyncServiceScope scope = server.App.Services.CreateAsyncScope();
        Clans clans = scope.ServiceProvider.GetRequiredService<Clans>();
        int code = await clans.FoundAsync(leader.Id, name, "", "#3399ff");
        string clan = (await clans.MembershipAsync(leader.Id))?.ClanId ?? throw new InvalidOperationException($"no clan: {code}");
        ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
        // Starts at 1 because the leader is a member already: for 3 members it adds two accounts.
        for (int i = 1; i < members; i++)
        {
            var account = new Account { UserName = $"{clan}{i}", NormalizedEmail = $"{clan}{i}", NickName = $"Member {i}", NickKey = $"{clan}{i}" };
            db.Add(account);
            db.Add(new ClanMember { UserId = account.Id, ClanId = clan });
        }

        // Rows added directly do not pass through the service, so the stored count is set here and
        // saved together with them.
        db.Set<Clan>().Single(row => row.Id == clan).MemberCount = members;
        await db.SaveChangesAsync();
        return clan;
    }
}
