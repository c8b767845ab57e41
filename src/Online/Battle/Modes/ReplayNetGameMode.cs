using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Replay for reviewing a reported player. The server repeats his battle for a reviewer, who only watches and gives a verdict.</summary>
public sealed class ReplayNetGameMode(ReplayGameBattleSetting setting) : AbstractNetBattleGameMode
{
    /// <summary>Key of a setting: 1 shows the button for bans. It grants no right, since the lobby checks who may ban.</summary>
    public const string AdminKey = "IS_ADMIN";

    public override bool ShouldRecordReplay => false;

    public override bool HasBattleReward() => false;

    /// <summary>Shows the teams without the option to report players, since this is a recording.</summary>
    public override void ShowTeam() => GameModeTeamXmlComponent.Current?.Show(new BattlePlayerInfoProvider());

    public string GetReportedPlayerNickName() => setting.BeReportedNickName;
    public static bool IsShowBan() => KeyValueStore.Shared.GetInt(AdminKey) == 1;

    public void AgreeBan() => SendVerdict(EReportOp.EReportOpAgree);
    public void DisagreeBan() => SendVerdict(EReportOp.EReportOpDisagree);
    public void Ban() => SendVerdict(EReportOp.EReportOpBan);

    public override void OnStartNode()
    {
        base.OnStartNode();

        // Show the tags of both teams: the reported player may be on either.
        GameDataManager.showEnemyTag = true;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_REPORT_REPLAY_PANEL, _ =>
        {
            VtrEventManager.DispatchEvent(new NetReportReplaySetDataEvent { NickName = GetReportedPlayerNickName(), IsShowBan = IsShowBan() });
        });
        VehicleEntityManager.OnVehicleEntityAdded.AddListener(OnVehicleAdded);
    }

    /// <summary>Adds a free camera for the reviewer.</summary>
    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        AddPlugin(new SpectatorPlugin());
    }

    public override void SetSnapshot(BattleSnapshot snapshot)
    {
        base.SetSnapshot(snapshot);
        GetPlugin<SpectatorPlugin>()!.Watch();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<NetworkGameReportOpEvent>(OnVerdictAccepted);
        Listen<NetReportReplayAgreeBanEvent>(_ => AgreeBan());
        Listen<NetReportReplayDisagreeBanEvent>(_ => DisagreeBan());
        Listen<NetReportReplayBanEvent>(_ => Ban());
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        GameDataManager.showEnemyTag = false;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.NET_REPORT_REPLAY_PANEL);
    }

    public override bool VerifyMessage<T>(T message) => message is CmdJoinBattleRoom or CmdOperateBeReportedUser;

    public override void HandleUnsuccessfulJoinVehicle(ErrorCode errorCode) { }

    private static void OnVerdictAccepted(NetworkGameReportOpEvent answer)
    {
        GameDialog.ShowToast(LocalizationManager.Get("Reported"));
        GameModeManager.Instance.ExitGameMode();
    }

    /// <summary>Prepares a vehicle of the replay: no client controls it, so its turrets need a target of their own.</summary>
    private static void OnVehicleAdded(AbstractClientBattleVehicleEntity entity)
    {
        entity.IsReplayDuplicate = true;
        entity.Vehicle?.OnVehicleLoaded.AddListener(() =>
        {
            var target = new TurretTransformTargetProvider(Scene.Create("ReplayTurretTarget").Transform, 0);
            IEnumerable<TurretController> turrets = entity.Vehicle switch
            {
                VehicleInitSystem vehicle => vehicle.vehicleComponents.turretControllerList,
                FlightInitSystem aircraft => aircraft.flightComponents.turretControllers,
                _ => []
            };
            foreach (TurretController turret in turrets)
                turret.AddTargetProvider(target);
        });
    }

    private void SendVerdict(EReportOp verdict) => LobbyService.SendLoggedIn(() => SendLobbyMessageHelper.CmdOperateBeReportedUser(setting.BeReportedId, verdict));
}
