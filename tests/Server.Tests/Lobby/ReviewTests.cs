/*
 * Plays whole stories about reported players through a TestCluster: a cheat fights a battle,
 * witnesses report it, the battle ends, and judges list, watch and vote on the case. The Report
 * helpers produce cases, Invite makes jurors with a chosen subnet and account age, and Judge and
 * Vote return the lobby's answer to a verdict. xUnit creates the class anew for each test, so each
 * starts with its own cluster and database, and the first case has the id 1 that the helpers use.
 * The clock stands still except where a test or a helper moves it.
 */
using System.IO.Hashing;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class ReviewTests : IDisposable
{
    private readonly TestCluster _cluster = new();

    public void Dispose() => _cluster.Dispose();

    [Fact]
    public void A_reported_battle_can_be_watched_after_a_lobby_restart()
    {
        byte[] design = [7, 7, 7];
        uint hash = XxHash32.HashToUInt32(design);
        OneRoom room = ScriptedPlayer.NewRoom(bots: 1);
        // The room names the design only by its hash. The bytes travel separately, in the upload
        // below.
        room.OptUserDefinedData = new RoomUserDefinedData { UserDefineLists = { new BinaryData { HashLists = [hash] } } };
        ScriptedPlayer cheat = _cluster.Enter("Cheat");
        cheat.Tell(new CmdUploadBinary { Hash = hash, Buffer = design });
        cheat.Open(room).Survey().Drive();
        Report(cheat);
        _cluster.RestartLobby();

        ScriptedPlayer judge = _cluster.Enter("Judge");
        judge.Tell(new CmdListBeReportedUser());
        IndexBeReporter row = Assert.Single(judge.Lobby.Take<RspListBeReportedUser>().IndexBeReporters);
        // The witness has reported twice, but Single passes only if the second report, "and
        // again", has added no reason.
        Assert.Equal(("Cheat", "flies a tank"), (row.NickName, row.Reasons.Single()));
        judge.Tell(new CmdWatchBeReportedUser { BeReportedId = row.Id });
        Assert.Equal(ErrorCode.ErrorCodeSuccess, judge.Lobby.Take<RspWatchBeReportedUser>().ErrorCode);
        judge.Follow();
        Assert.Equal((EBattleMode.EBattleModeReplay, "Cheat"), (judge.Ticket.OneRoom!.BattleModeSetting!.BattleMode, judge.Ticket.OneRoom.BattleModeSetting.OptReplayGameBattleSetting!.BeReportedNickName));
        judge.Tell(new CmdQueryBinary { Hash = hash });
        Assert.Equal(design, judge.Lobby.Take<RspQueryBinary>().Buffer);

        // The battle plays at its own speed.
        _cluster.Pass(1);
        // The order of these calls matters, since Take drops all that came before the message it
        // finds: the bot joins first, then the cheat, and their vehicles follow in the same order.
        BattlePlayerState bot = judge.Battle.Take<RspBroadcastNewPlayerJoinBattleRoom>().NewJoinedBattlePlayerState!;
        Assert.True(bot.IsBot);
        Assert.Equal("Cheat", judge.Battle.Take<RspBroadcastNewPlayerJoinBattleRoom>().NewJoinedBattlePlayerState!.NickName);
        RspBroadcastPlayerJoinVehicle first = judge.Battle.Take<RspBroadcastPlayerJoinVehicle>();
        // The bot may have entered a tank or an aircraft, so its controller is read from whichever
        // state is there.
        Assert.Equal(bot.PlayerId, (first.TankVehicleState?.VehicleControllerState ?? first.FlightVehicleState!.VehicleControllerState)!.ControllerPlayerId);
        Assert.Equal(cheat.VehicleId, judge.Battle.Take<RspBroadcastPlayerJoinVehicle>().TankVehicleState!.VehicleId);
        // The cheat jumped to height 90 after five seconds of battle. After one second of replay
        // the jump must not have been sent; after 1 + 6 = 7 seconds it must. TakeAll also empties
        // the inbox, so the second check sees only newer moves.
        Assert.DoesNotContain(judge.Battle.TakeAll<RspBroadcastVehicleTransformMove>(), static move => move.VehicleTransform!.Position!.Y == 90);
        _cluster.Pass(6);
        Assert.Contains(judge.Battle.TakeAll<RspBroadcastVehicleTransformMove>(), static move => move.VehicleTransform!.Position!.Y == 90);

        // Reviews are not listed.
        judge.Tell(new CmdListRoom());
        Assert.Empty(judge.Lobby.Take<RspListRoom>().Rooms);
    }

    /// <summary>With all vehicles that some players have installed, the room alone fills a message.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_report_brings_the_battles_designs_if_the_lobby_has_lost_them(bool isLobbyNew)
    {
        byte[] design = [7, 7, 7];
        uint hash = XxHash32.HashToUInt32(design);
        OneRoom room = ScriptedPlayer.NewRoom();
        // Each Guid has 4 + 1 + 50 = 55 characters and is repeated as the display name, so 1200
        // vehicles bring 132,000 characters.
        room.VehicleInfos.AddRange(Enumerable.Range(0, 1200).Select(static number => ScriptedPlayer.Vehicle($"{number:D4}-{new string('v', 50)}")));
        room.OptUserDefinedData = new RoomUserDefinedData { UserDefineLists = { new BinaryData { HashLists = [hash] } } };
        ScriptedPlayer cheat = _cluster.Enter("Cheat");
        cheat.Tell(new CmdUploadBinary { Hash = hash, Buffer = design });
        cheat.Open(room).Survey().Drive();
        // The lobby is replaced or cut off after the witness has reported, but before the players
        // leave the battle.
        Report(cheat, isLobbyNew ? _cluster.RestartLobby : _cluster.CutLines);

        ScriptedPlayer judge = _cluster.Enter("Judge");
        judge.Tell(new CmdWatchBeReportedUser { BeReportedId = 1 });
        judge.Follow();
        // Of the 1203 vehicles in the room, the replay's ticket names only the one that was
        // driven.
        Assert.Equal("tank", Assert.Single(judge.Ticket.OneRoom!.VehicleInfos).Guid);
        judge.Tell(new CmdQueryBinary { Hash = hash });
        Assert.Equal(design, judge.Lobby.Take<RspQueryBinary>().Buffer);
    }

    [Fact]
    public void Reports_whose_recording_has_expired_cannot_be_reviewed()
    {
        ScriptedPlayer cheat = _cluster.Enter("Cheat").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        Report(cheat);
        // Moves the clock in one jump, as Pass would tick all servers twenty times for each second
        // of these days. The Turn that follows lets them notice the new time.
        _cluster.Time.Advance(TimeSpan.FromDays(_cluster.BattleSettings.RecordingDays + 1));
        _cluster.Turn();
        ScriptedPlayer judge = _cluster.Enter("Judge");
        judge.Tell(new CmdWatchBeReportedUser { BeReportedId = 1 });
        Assert.Equal(ErrorCode.ErrorCodeInvalidReplay, judge.Lobby.Take<RspWatchBeReportedUser>().ErrorCode);
        judge.Tell(new CmdListBeReportedUser());
        Assert.Empty(judge.Lobby.Take<RspListBeReportedUser>().IndexBeReporters);
    }

    [Fact]
    public void Open_reports_expire_with_their_recordings()
    {
        // This case is never looked at while it is open. It has to be gone from the list once a
        // newer one has been added.
        Report(_cluster.Enter("Old cheat").Open(ScriptedPlayer.NewRoom()).Survey().Drive());
        _cluster.Time.Advance(TimeSpan.FromDays(_cluster.BattleSettings.RecordingDays + 1));
        Report(_cluster.Enter("Cheat").Open(ScriptedPlayer.NewRoom()).Survey().Drive());
        ScriptedPlayer judge = _cluster.Enter("Judge");
        judge.Tell(new CmdListBeReportedUser());
        Assert.Equal("Cheat", Assert.Single(judge.Lobby.Take<RspListBeReportedUser>().IndexBeReporters).NickName);
    }

    [Fact]
    public void A_lead_of_five_votes_decides_a_report()
    {
        ScriptedPlayer cheat = _cluster.Enter("Cheat").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        Report(cheat);
        // Neither the reported player nor a guest may vote, even after asking to watch the battle.
        Assert.Equal(ErrorCode.ErrorCodeInvalidUser, Judge(cheat, EReportOp.EReportOpDisagree));
        Assert.Equal(ErrorCode.ErrorCodeInvalidUser, Judge(_cluster.Enter("guest", UserRole.Guest), EReportOp.EReportOpAgree));
        // Five accounts in five subnets, and old enough to vote, as Invite dates them to the year
        // 1 by default.
        ScriptedPlayer[] jury = [.. Enumerable.Range(0, 5).Select(number => Invite(number, home: number))];

        // Players cannot judge a battle that they have not watched, and the ban button of a modified game bans nobody.
        Assert.Equal(ErrorCode.ErrorCodeInvalidReplay, Vote(jury[0], EReportOp.EReportOpAgree));
        // Judge asks to watch first, so this refusal is about the ban and not about an unwatched
        // battle. It does not use up the juror's vote, which is accepted in the loop.
        Assert.Equal(ErrorCode.ErrorCodeInvalidUser, Judge(jury[0], EReportOp.EReportOpBan));
        // Bans is checked before each vote, so four votes must not be enough. A second vote is
        // tried only by the first four jurors, because the fifth vote decides the case.
        foreach (ScriptedPlayer juror in jury)
        {
            Assert.Empty(_cluster.Bans);
            Assert.Equal(ErrorCode.ErrorCodeSuccess, Judge(juror, EReportOp.EReportOpAgree));
            if (juror != jury[4])
                Assert.Equal(ErrorCode.ErrorCodeFrequentRequest, Judge(juror, EReportOp.EReportOpAgree));
        }

        // The clock has not moved since the last vote, so the end of the ban can be compared
        // exactly.
        Assert.Equal(_cluster.Time.GetUtcNow().AddDays(1), _cluster.Bans["Cheat"]);
        // The first login was accepted. The ban arrives as another answer to it, which is
        // therefore the last one.
        Assert.Equal(ErrorCode.ErrorCodeBanUser, cheat.Lobby.TakeAll<RspLogIn>()[^1].ErrorCode);
        Assert.True(cheat.Lobby.IsDismissed);
        Assert.Equal(ErrorCode.ErrorCodeBanUser, _cluster.Enter("Cheat").Lobby.Take<RspLogIn>().ErrorCode);
    }

    [Fact]
    public void Reviewers_are_not_offered_a_report_they_have_voted_on()
    {
        Report(_cluster.Enter("Cheat").Open(ScriptedPlayer.NewRoom()).Survey().Drive());
        Judge(Invite(1, home: 1), EReportOp.EReportOpAgree);
        _cluster.RestartLobby();
        // The same account returns from another subnet, and another account comes from the subnet
        // of the first vote. Only the account that has voted is left out, and the lobby still
        // knows it after a restart.
        ScriptedPlayer[] jury = [Invite(1, home: 2), Invite(2, home: 1)];
        Array.ForEach(jury, static juror => juror.Tell(new CmdListBeReportedUser()));
        Assert.Equal([0, 1], jury.Select(static juror => juror.Lobby.Take<RspListBeReportedUser>().IndexBeReporters.Count));
    }

    /// <summary>The accounts are new, or share an address.</summary>
    [Theory]
    [InlineData(8, 1, ErrorCode.ErrorCodeFrequentRequest)]
    [InlineData(6, 5, ErrorCode.ErrorCodeInvalidUser)]
    public void A_player_with_many_accounts_has_at_most_one_vote(double days, int homes, ErrorCode refusal)
    {
        // With 8 days and one home, the first vote counts and the other four come from a used
        // address. With 6 days and five homes, all five are refused, although no address repeats.
        // The age needed thus lies above 6 days and at most at 8.
        ScriptedPlayer cheat = _cluster.Enter("Cheat").Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        Report(cheat);
        var answers = new List<ErrorCode>();
        for (int i = 0; i < 5; i++)
        {
            // The list leaves out cases for which the vote would be refused.
            ScriptedPlayer juror = Invite(i, home: i % homes, since: _cluster.Time.GetUtcNow().AddDays(-days));
            juror.Tell(new CmdListBeReportedUser());
            bool isOffered = juror.Lobby.Take<RspListBeReportedUser>().IndexBeReporters.Count > 0;
            answers.Add(Judge(juror, EReportOp.EReportOpAgree));
            // Each juror lists before voting, so the list has to foresee the answer that the vote
            // gets afterwards.
            Assert.Equal(answers[^1] == ErrorCode.ErrorCodeSuccess, isOffered);
        }

        Assert.Equal(refusal == ErrorCode.ErrorCodeInvalidUser ? 5 : 4, answers.Count(answer => answer == refusal));
        Assert.Empty(_cluster.Bans);
    }

    [Fact]
    public void A_moderators_verdict_decides_a_report_alone()
    {
        // That is more than 27,000 years, while DateTimeOffset ends with the year 9999. The
        // verdict must still succeed.
        _cluster.Settings.ModeratorBanDays = 9_999_999;   // beyond the range of dates
        ScriptedPlayer cheat = _cluster.Enter("Cheat", UserRole.Guest).Open(ScriptedPlayer.NewRoom()).Survey().Drive();
        Report(cheat);

        // The verdict also ends the player's next battle, and its ticket no longer works.
        cheat.Open(ScriptedPlayer.NewRoom());
        Assert.Equal(ErrorCode.ErrorCodeSuccess, Judge(_cluster.Enter("Mod", UserRole.Moderator), EReportOp.EReportOpBan));
        // Check this before Knock, which replaces the Battle connection with a new one.
        Assert.True(cheat.Battle.IsDismissed);
        Assert.Equal(ErrorCode.ErrorCodeBanUser, cheat.Knock().ErrorCode);
        // A guest logs in with an empty ticket, for which CheckLoginAsync of the cluster knows no
        // ban. The lobby itself has to recognize the player, who has the same name and device as
        // before.
        Assert.Equal(ErrorCode.ErrorCodeBanUser, _cluster.Enter("Cheat", UserRole.Guest).Lobby.Take<RspLogIn>().ErrorCode);
    }

    [Fact]
    public void Only_moderators_can_review_reports_about_moderators()
    {
        // The role is also stored in the database, in addition to the one that the login ticket
        // carries.
        _cluster.Appoint("Cheat");
        Report(_cluster.Enter("Cheat", UserRole.Moderator).Open(ScriptedPlayer.NewRoom()).Survey().Drive());
        ScriptedPlayer[] judges = [Invite(1, home: 1), _cluster.Enter("Mod", UserRole.Moderator)];
        Array.ForEach(judges, static judge => judge.Tell(new CmdListBeReportedUser()));
        Assert.Equal([0, 1], judges.Select(static judge => judge.Lobby.Take<RspListBeReportedUser>().IndexBeReporters.Count));
        // The juror's request to watch is refused as well, so the vote fails like one on an
        // unwatched battle.
        Assert.Equal(ErrorCode.ErrorCodeInvalidReplay, Judge(judges[0], EReportOp.EReportOpAgree));
    }

    /// <summary>
    /// Players who get themselves reported again and again do not push others off the list, and neither does a subnet full of witnesses.
    /// </summary>
    [Fact]
    public void Players_reported_from_most_subnets_are_listed_first_and_only_once()
    {
        // Loud gets 3 × 5 = 15 reports, all from subnet 1, and Cheat gets two from two subnets.
        // Loud must end up with one row and one reason, below Cheat with two.
        Report(_cluster.Enter("Loud"), homes: [1, 1, 1], battles: 5);
        Report(_cluster.Enter("Cheat"), homes: [1, 2]);
        ScriptedPlayer judge = _cluster.Enter("Judge");
        judge.Tell(new CmdListBeReportedUser());
        Assert.Equal([("Cheat", 2), ("Loud", 1)], judge.Lobby.Take<RspListBeReportedUser>().IndexBeReporters.Select(static row => (row.NickName, row.Reasons.Count)));
    }

    /// <summary>A player with the largest designs, reported by a friend, must not use up the quota for all battles.</summary>
    [Fact]
    public void Reports_with_large_designs_do_not_crowd_out_others()
    {
        _cluster.Settings.DesignMegabytes = 1;
        _cluster.Settings.DesignMegabytesPerAddress = 1;
        // Seven pieces make 700,021 bytes and six make 600,015. Each battle fits into a megabyte,
        // but both together, with 1,300,036 bytes, do not. The smaller one has to stay, although
        // it came later.
        Report(_cluster.Enter("Loud"), homes: [1], pieces: 7);
        Report(_cluster.Enter("Cheat"), homes: [2], pieces: 6);
        ScriptedPlayer judge = _cluster.Enter("Judge");
        judge.Tell(new CmdListBeReportedUser());
        Assert.Equal("Cheat", Assert.Single(judge.Lobby.Take<RspListBeReportedUser>().IndexBeReporters).NickName);
    }

    /// <summary>
    /// Lets one witness for each entry of homes report the cheat, in each of the battles. Unlike
    /// the other overload, it needs no vehicle, and it can give the room designs of a chosen size.
    /// </summary>
    private void Report(ScriptedPlayer cheat, int[] homes, int battles = 1, int pieces = 0)
    {
        // The pieces are 100,000, 100,001, 100,002 bytes long and so on. Different lengths keep
        // their hashes apart, although all bytes are zero.
        byte[][] design = [.. Enumerable.Range(100_000, pieces).Select(static length => new byte[length])];
        uint[] hashes = Array.ConvertAll(design, static piece => XxHash32.HashToUInt32(piece));
        foreach ((uint hash, byte[] piece) in hashes.Zip(design))
            cheat.Tell(new CmdUploadBinary { Hash = hash, Buffer = piece });

        OneRoom room = ScriptedPlayer.NewRoom();
        room.OptUserDefinedData = new RoomUserDefinedData { MapUserDefined = new BinaryData { HashLists = hashes } };
        for (int battle = 0; battle < battles; battle++)
        {
            cheat.Open(room);
            // The collection expression runs the Select at once, so all witnesses have joined
            // before the first one reports.
            ScriptedPlayer[] witnesses = [.. homes.Select((home, number) =>
            {
                ScriptedPlayer witness = _cluster.Enter($"Witness {number}");
                witness.Join(cheat.Ticket.RoomUid);
                // Joining creates the battle connection with the subnet of the lobby connection,
                // so the home can only be set afterwards, and has to be set before the report.
                witness.Battle.Subnet = (ulong)home;
                return witness;
            })];
            foreach (ScriptedPlayer witness in witnesses)
            {
                witness.Fight(new CmdReportUser { PlayerId = cheat.Id, Reason = "flies a tank" });
                witness.LeaveBattle();
            }

            cheat.LeaveBattle();
            _cluster.Pass(121);
        }
    }

    /// <summary>
    /// The number names the account: the same number is the same juror, even from another home. By
    /// default the account dates from the year 1, which satisfies any age limit.
    /// </summary>
    private ScriptedPlayer Invite(int number, int home, DateTimeOffset since = default)
    {
        var juror = new ScriptedPlayer(_cluster, $"juror {number}");
        // Set before LogIn, so that the lobby knows the subnet from the start. Enter would log in
        // at once, with subnet 0.
        juror.Lobby.Subnet = (ulong)home;
        juror.LogIn(_cluster.GiveTicket($"juror {number}", since: since));
        return juror;
    }

    /// <summary>Votes on the first case, after watching its battle.</summary>
    private static ErrorCode Judge(ScriptedPlayer player, EReportOp verdict)
    {
        // The answer is not checked here. If watching is refused, the vote that follows shows it.
        // The player does not join the replay either, as asking for it is enough to vote.
        player.Tell(new CmdWatchBeReportedUser { BeReportedId = 1 });
        return Vote(player, verdict);
    }

    private static ErrorCode Vote(ScriptedPlayer player, EReportOp verdict)
    {
        // Tell returns after the servers have run, so the answer is already in the inbox.
        player.Tell(new CmdOperateBeReportedUser { BeReportedId = 1, ReportOp = verdict });
        return player.Lobby.Take<RspOperateBeReportedUser>().ErrorCode;
    }

    /// <summary>A witness sees the cheat and reports it. Then both leave.</summary>
    private void Report(ScriptedPlayer cheat, Action? meanwhile = null)
    {
        ScriptedPlayer witness = _cluster.Enter("Witness").Join(cheat.Ticket.RoomUid);
        // Puts the jump to height 90 five seconds into the recording, where the replay test looks
        // for it.
        _cluster.Pass(5);
        cheat.Fight(new CmdPlayerVehicleTransformMove
        {
            VehicleId = cheat.VehicleId,
            VehicleTransform = new VehicleTransform { Position = new Vector3(0, 90, 0), Rotation = Quaternion.Identity, Velocity = new Vector3(), AngularVelocity = new Vector3() }
        });
        witness.Fight(new CmdReportUser { PlayerId = cheat.Id, Reason = "flies a tank" });
        // A repeated report by the same witness, which must not count as a second reason.
        witness.Fight(new CmdReportUser { PlayerId = cheat.Id, Reason = "and again" });
        meanwhile?.Invoke();
        witness.LeaveBattle();
        cheat.LeaveBattle();
        // Cases are looked at only after the battle has been empty for this long. In steps of 0.05
        // seconds, these are 2420 ticks of all servers.
        _cluster.Pass(121);
    }
}
