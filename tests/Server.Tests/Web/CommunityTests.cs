/*
 * Checks friends, clans, daily check-ins and battle statistics on a running server, mostly through
 * the web calls that games make. xUnit creates a new instance for each test case, so
 * InitializeAsync starts a fresh server and registers the same three players each time. A refusal
 * arrives as a reply whose state is false, while an HTTP status of 400 or more makes TestPlayer's
 * calls throw. Two tests drive the clan page with Browser, and clans are founded with ClanSetup.
 */
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class CommunityTests : IAsyncLifetime
{
    private TestServer _server = null!;
    private TestPlayer _anna = null!, _boris = null!, _clara = null!;

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.StartAsync();
        _anna = await _server.RegisterAsync("Anna");
        _boris = await _server.RegisterAsync("Борис");
        _clara = await _server.RegisterAsync("Clara");
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    [Fact]
    public async Task Two_who_ask_each_other_are_friends_and_see_each_other()
    {
        // The keyword is in lower case and the name is not, so the search has to ignore case in
        // Cyrillic, too.
        FriendUser found = Assert.Single((await _anna.PostAsync<FriendSearchContent>(WebPaths.FriendSearch, new KeywordRequest { keyword = "борис" })).content!.users);
        Assert.True((await _anna.PostAsync<object>(WebPaths.FriendRequest, new TargetIdRequest { targetId = found.id })).state);
        // The same request again is refused, and the single entry that Boris sees next shows that
        // it was not stored twice.
        Assert.False((await _anna.PostAsync<object>(WebPaths.FriendRequest, new TargetIdRequest { targetId = found.id })).state);
        Assert.Equal("Anna", Assert.Single((await _boris.GetAsync<FriendRequestsContent>(WebPaths.FriendsPending)).content!.requests).nickName);
        Assert.Empty((await _boris.GetAsync<FriendRequestsContent>(WebPaths.FriendsSent)).content!.requests);

        // Players cannot accept their own requests.
        Assert.False((await _anna.PostAsync<object>(WebPaths.FriendAccept, new RequesterIdRequest { requesterId = found.id })).state);
        Assert.Empty((await _anna.GetAsync<FriendListContent>(WebPaths.Friends)).content!.friends);
        // Boris's request meets the open one from Anna, which makes them friends without a call to
        // accept.
        Assert.True((await _boris.PostAsync<object>(WebPaths.FriendRequest, new TargetIdRequest { targetId = _anna.Id })).state);
        Assert.Equal("Борис", Assert.Single((await _anna.GetAsync<FriendListContent>(WebPaths.Friends)).content!.friends).nickName);

        // The body names Clara, but the token is that of Boris. The server has to go by the token:
        // Boris is then online in room 7, and Clara does not appear online.
        await _boris.PostAsync<object>(WebPaths.OnlinePing, new OnlinePingRequest { userId = _clara.Id, roomId = 7 });
        Assert.Equal((true, 7), await SeesAsync(_anna, _boris));
        // Clara is no friend of Boris, so she gets the same answer as for somebody who is offline.
        Assert.Equal((false, -1), await SeesAsync(_clara, _boris));
        Assert.Equal((false, -1), await SeesAsync(_clara, _clara));

        await _anna.PostAsync<object>(WebPaths.FriendDelete, new TargetIdRequest { targetId = _boris.Id });
        Assert.Empty((await _boris.GetAsync<FriendListContent>(WebPaths.Friends)).content!.friends);
        // Boris has sent no sign of leaving. He is hidden because the friendship has ended, which
        // one side can do for both.
        Assert.Equal((false, -1), await SeesAsync(_anna, _boris));
    }

    /// <summary>
    /// Each pair differs in case, in marks on letters or in both. "Лёха", for example, has to be
    /// found by "ЛЕХА", with another letter and other case.
    /// </summary>
    [Theory]
    [InlineData("Łukasz", "lukasz")]
    [InlineData("İlker", "ilker")]
    [InlineData("Лёха", "ЛЕХА")]
    [InlineData("Jose", "josé")]
    public async Task Players_are_found_as_one_types_their_names_and_the_whole_name_first(string name, string typed)
    {
        // The longer names are registered first, so the order of registration cannot be what puts
        // the whole name at the top.
        foreach (string longer in new[] { $"A {name}", $"{name} II" })
            await _server.RegisterAsync(longer);
        await _server.RegisterAsync(name);
        Assert.Equal([name, $"A {name}", $"{name} II"], (await _anna.PostAsync<FriendSearchContent>(WebPaths.FriendSearch, new KeywordRequest { keyword = typed })).content!.users.Select(static user => user.nickName));
        // Only the search treats the two spellings as equal. As names of players they stay
        // different, and RegisterAsync would throw if the second were taken.
        await _server.RegisterAsync(typed);
    }

    [Fact]
    public async Task The_last_place_of_a_clan_is_taken_once()
    {
        // One place is left, and two players ask for it.
        string clan = await ClanSetup.FoundAsync(_server, _anna, "Гвардия", Clan.MaxMembers - 1);
        // Both requests run at the same time, so the check for room in one can overlap with the
        // joining of the other.
        ServerResponse<object>[] joined = await Task.WhenAll(new[] { _boris, _clara }.Select(player => player.PostAsync<object>(WebPaths.ClanJoin, new ClanJoinRequest { clanId = clan })));
        Assert.Single(joined, static reply => reply.state);
        Assert.Equal(Clan.MaxMembers, (await _anna.GetAsync<MyClanContent>(WebPaths.MyClan)).content!.clan!.memberCount);

        // Which of the two gets in can change from run to run, so the roles are taken from the
        // replies.
        TestPlayer member = joined[0].state ? _boris : _clara, outsider = joined[0].state ? _clara : _boris;
        Assert.Equal("member", (await member.GetAsync<MyClanContent>(WebPaths.MyClan)).content!.clan!.myRole);
        ClanMembersContent page = (await member.GetAsync<ClanMembersContent>($"{WebPaths.At(WebPaths.ClanMembers, clan)}?page=1&limit=20")).content!;
        // The integer division drops a remainder, so the expected number of pages is exact only
        // while MaxMembers is a multiple of 20.
        Assert.Equal(("Anna", "leader", Clan.MaxMembers / 20), (page.members[0].nickName, page.members[0].role, page.pagination.pages));
        Assert.False((await outsider.GetAsync<ClanMembersContent>(WebPaths.At(WebPaths.ClanMembers, clan))).state);

        // The leader cannot leave while others remain. Once the member goes, the place is free and
        // the refused player gets it.
        Assert.False((await _anna.PostAsync<object>(WebPaths.ClanLeave, new ClanIdRequest { clanId = clan })).state);
        Assert.True((await member.PostAsync<object>(WebPaths.ClanLeave, new ClanIdRequest { clanId = clan })).state);
        Assert.True((await outsider.PostAsync<object>(WebPaths.ClanJoin, new ClanJoinRequest { clanId = clan })).state);
    }

    [Fact]
    public async Task Whoever_is_put_out_of_a_clan_waits_until_the_leader_lets_them_in()
    {
        var join = new ClanJoinRequest { clanId = await ClanSetup.FoundAsync(_server, _anna, "Guard") };
        Assert.True((await _boris.PostAsync<object>(WebPaths.ClanJoin, join)).state);
        using var browser = new Browser(_server);
        await browser.SignInAsync(_anna.Email);
        // The page is opened first because SendAsync needs its anti-forgery token.
        await browser.OpenAsync("/clan");
        await browser.SendAsync("/clan?handler=Put", ("member", _boris.Id));
        // The clan has room, so this refusal comes from having been put out. The same request
        // works again after the leader lets Boris in.
        Assert.False((await _boris.PostAsync<object>(WebPaths.ClanJoin, join)).state);
        await browser.OpenAsync("/clan");
        await browser.SendAsync("/clan?handler=LetIn", ("member", _boris.Id));
        Assert.True((await _boris.PostAsync<object>(WebPaths.ClanJoin, join)).state);
    }

    [Fact]
    public async Task Whoever_leaves_a_clan_dissolves_it_only_by_saying_so()
    {
        string clan = await ClanSetup.FoundAsync(_server, _anna, "Guard");
        await _boris.PostAsync<object>(WebPaths.ClanJoin, new ClanJoinRequest { clanId = clan });
        using Browser leader = new(_server), heir = new(_server);
        await leader.SignInAsync(_anna.Email);
        await heir.SignInAsync(_boris.Email);
        // Opened before the appointment, so that Boris later sends the form with the token of a
        // page that knew him as a plain member.
        await heir.OpenAsync("/clan");

        // While Boris has the page open, he becomes the leader.
        await leader.OpenAsync("/clan");
        await leader.SendAsync("/clan?handler=Appoint", ("member", _boris.Id), ("role", "Leader"));
        // Leaving as the leader must not dissolve the clan by surprise. The server answers with a
        // message, and Boris still leads the clan afterwards.
        Assert.Contains("may not", await heir.SendAsync("/clan?handler=Leave", ("clan", clan)));
        Assert.Equal("leader", (await _boris.GetAsync<MyClanContent>(WebPaths.MyClan)).content!.clan!.myRole);
        await heir.SendAsync("/clan?handler=Dissolve", ("clan", clan));
        // Anna was still a member, so finding no clan for her shows that it is gone for everyone
        // and not just for Boris.
        Assert.Null((await _anna.GetAsync<MyClanContent>(WebPaths.MyClan)).content!.clan);
    }

    [Fact]
    public async Task Twenty_check_ins_at_once_pay_once()
    {
        // The requests overlap on purpose: a server that first looks and then pays without a guard
        // could pay several times.
        ServerResponse<CheckInResult>[] replies = await Task.WhenAll(Enumerable.Range(0, 20).Select(_ => _anna.PostAsync<CheckInResult>(WebPaths.CheckIn, new EmptyRequestBody())));
        Assert.Equal(0.1f, Assert.Single(replies, static reply => reply.state).content!.netTokens);
        Assert.All(replies.Where(static reply => !reply.state), static reply => Assert.Equal(TokenErrorCode.CheckInAlreadyCheckedIn, reply.code));

        CheckInStatus status = (await _anna.GetAsync<CheckInStatus>(WebPaths.CheckInStatus)).content!;
        Assert.Equal((true, 1, 0.1f), (status.hasCheckedInToday, status.consecutiveDays, status.todayTokens!.netTokens));
    }

    [Fact]
    public async Task Battles_add_up_for_their_player_alone()
    {
        // Only the first report has 2 kills, so "tiger" is called "Old cat" at first and "tiger!"
        // in the second report. The weekly ranking below expects the later name.
        foreach ((string vehicle, int kills) in new[] { ("tiger", 2), ("tiger", 1), ("t 34/85", 5) })
            Assert.True((await _anna.PostAsync<object>(WebPaths.ReportBattle, new ReportBattleRequest { vehicleGuid = vehicle, displayName = kills == 2 ? "Old cat" : $"{vehicle}!", kills = kills, damage = 100, durationMs = 60_000 })).state);
        // Refused for its number of kills, and the sums below show that nothing of it was counted.
        Assert.False((await _anna.PostAsync<object>(WebPaths.ReportBattle, new ReportBattleRequest { vehicleGuid = "tiger", kills = 1_000_000 })).state);
        foreach (bool victory in new[] { true, true, false })
            await _anna.PostAsync<object>(WebPaths.ReportMatchResult, new ReportMatchResultRequest { isVictory = victory });

        // A game that gets no answer sends its report again.
        var last = new ReportMatchResultRequest { isVictory = true, reportId = Guid.NewGuid() };
        // Both attempts have to succeed, so that the game stops sending, but the shared reportId
        // lets the match count once.
        for (int attempt = 0; attempt < 2; attempt++)
            Assert.True((await _anna.PostAsync<object>(WebPaths.ReportMatchResult, last)).state);

        BattleStatsSummaryContent sums = (await _anna.GetAsync<BattleStatsSummaryContent>(WebPaths.At(WebPaths.StatsSummary, _anna.Id))).content!;
        // Three battles: 2 + 1 + 5 = 8 kills, 3 × 100 damage and 3 × 60,000 ms.
        Assert.Equal((3, 8, 300L, 180_000L), (sums.battles, sums.totalKills, sums.totalDamage, sums.totalPlaytimeMs));
        // Won, won, lost, won: four matches with three wins, a longest streak of 2 and a current
        // one of 1.
        Assert.Equal((4, 3, 2, 1), (sums.matches, sums.wins, sums.maxWinStreak, sums.currentWinStreak));

        // By average kills, "t 34/85" with 5 comes before "tiger" with (2 + 1) / 2 = 1.5. The page
        // holds one row, yet the total counts both vehicles.
        VehicleStatsPageContent page = (await _anna.GetAsync<VehicleStatsPageContent>($"{WebPaths.At(WebPaths.StatsVehicles, _anna.Id)}?page=1&pageSize=1&sort=avgKills&lang=en-US")).content!;
        Assert.Equal(("t 34/85", "t 34/85!", 2), (Assert.Single(page.rows).vehicleGuid, page.rows[0].displayName, page.total));
        Assert.Equal(1.5f, (await _anna.GetAsync<VehicleStatsRow>(WebPaths.At(WebPaths.StatsVehicleRow, _anna.Id, "tiger"))).content!.avgKills);
        // The newest battle comes first: the one with 1 kill was reported after the one with 2.
        Assert.Equal([1, 2], (await _anna.GetAsync<VehicleDetailContent>(WebPaths.At(WebPaths.StatsVehicle, "tiger"))).content!.recentBattles!.Select(static battle => battle.kills));
        Assert.Equal(3, Assert.Single((await _anna.GetAsync<DailyActivityContent>(WebPaths.StatsActivity)).content!.days).Value);

        // With 200,000 ms Boris passes Anna's 180,000, so she is second of two. Her own top
        // vehicle is "tiger", with 120,000 ms against 60,000.
        await _boris.PostAsync<object>(WebPaths.ReportBattle, new ReportBattleRequest { vehicleGuid = "tiger", durationMs = 200_000 });
        PlayerWeeklyContent week = (await _anna.GetAsync<PlayerWeeklyContent>(WebPaths.StatsWeekly)).content!;
        Assert.Equal((2, 2, 180_000L, "tiger", "tiger!"), (week.totalRanked, week.player!.rank, week.player.totalDurationMs, week.player.topVehicles[0].vehicleGuid, week.player.topVehicles[0].displayName));
        Assert.Equal(3, (await _anna.GetAsync<BattleStatsContent>(WebPaths.Stats)).content!.vehicleStats.Values.Sum(static vehicle => vehicle.battles));
        Assert.False((await _boris.GetAsync<BattleStatsContent>(WebPaths.At(WebPaths.StatsOfUser, _anna.Id))).state);
    }

    /// <summary>
    /// Asks as one player about another. Assert.Single requires an entry even for somebody who is
    /// offline or hidden, and such an entry reads (false, -1).
    /// </summary>
    private static async Task<(bool Online, int Room)> SeesAsync(TestPlayer player, TestPlayer other)
    {
        OnlineStatusEntry entry = Assert.Single((await player.PostAsync<OnlineStatusContent>(WebPaths.OnlineStatus, new OnlineStatusRequest { userIds = [other.Id] })).content!.results);
        return (entry.online, entry.roomId);
    }
}
