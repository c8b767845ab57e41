namespace Vantrel.Core;

public enum EUnpossessReason { None = 0, Manual = 1, PossessedDestroyed = 2, SourceDestroyed = 3, BattleEnd = 4 }

/// <summary>Raised when a takeover of a friend's vehicle has begun or ended.</summary>
public sealed class PossessionChangedEvent : IVtrEvent
{
    public bool isActive;
    public VehicleInitSystem? sourceVehicle;
    public VehicleInitSystem? possessedVehicle;
    public EUnpossessReason endReason;

    public override void OnRecycled()
    {
        isActive = false;
        sourceVehicle = possessedVehicle = null;
        endReason = EUnpossessReason.None;
    }
}

/// <summary>
/// The player drives a friendly bot's vehicle for a while, and a bot looks after the player's own. The takeover ends when the player
/// goes back, when either vehicle dies, or with the battle.
/// </summary>
public sealed class PossessionService
{
    private readonly VehicleInitSystem source;
    private readonly VehicleInitSystem possessed;
    private readonly BaseInitSystem? prevMainPlayer = BaseInitSystem.MainPlayer;
    private readonly Identity? prevPlayerIdentity = PlayerGameData.playerIdentity;

    private BackToSourceVehicleSkill? wayBack;

    private PossessionService(VehicleInitSystem source, VehicleInitSystem possessed) => (this.source, this.possessed) = (source, possessed);

    /// <summary>The running takeover, or null.</summary>
    public static PossessionService? Instance { get; private set; }

    public static bool IsActive => Instance is not null;
    public static VehicleInitSystem? SourceVehicle => Instance?.source;
    public static VehicleInitSystem? PossessedVehicle => Instance?.possessed;

    public static bool IsPossessed(BaseInitSystem? vehicle) => vehicle.Exists() && vehicle == PossessedVehicle;

    public static bool CanPossess(VehicleInitSystem? source, VehicleInitSystem? target) =>
        GameDataManager.OfflineMode.Get() && GameModeManager.HasActiveGameMode && !IsActive && ViewSessionService.CanBegin(EViewSessionKind.Takeover) &&
        source != target && IsInCombat(source) && IsInCombat(target) && target!.OwnerTeam == source!.OwnerTeam &&
        target.vehicleComponents.battleVehiclePawn is { IsPlayerControlled: false };

    /// <summary>Starts a takeover. Returns false and changes nothing if the player may not take over this vehicle.</summary>
    public static bool Possess(VehicleInitSystem? source, VehicleInitSystem? target)
    {
        if (!GameDataManager.OfflineMode.Get())
            GameLog.Error(LogModule.System, "[Possession] Possess is offline-only.");
        if (!CanPossess(source, target))
            return false;

        Instance = new PossessionService(source!, target!);
        Instance.Start();
        return true;
    }

    public static void Unpossess(EUnpossessReason reason = EUnpossessReason.Manual) => Instance?.End(reason, skipped: null);

    /// <summary>Ends a takeover if one of its vehicles dies. Must be called while that vehicle still counts as alive.</summary>
    public static void NotifyVehicleDying(BaseInitSystem? vehicle)
    {
        if (Instance is not { } takeover)
            return;

        if (vehicle == takeover.possessed)
            takeover.HandlePossessedLost();
        else if (vehicle == takeover.source)
            takeover.End(EUnpossessReason.SourceDestroyed, skipped: null);   // the player returns to the dying vehicle, and sees its wreck
    }

    /// <summary>Ends the takeover while the battle is being cleared away: no vehicle changes hands any more.</summary>
    public static void ResetState()
    {
        Instance?.Release();
        Instance?.Finish(EUnpossessReason.BattleEnd);
    }

    private static bool IsInCombat(VehicleInitSystem? vehicle) => vehicle.Exists() && !vehicle.IsDestroyed;

    private void Start()
    {
        ViewSessionService.TryBegin(this, EViewSessionKind.Takeover, presentHud: true);
        source.OnSceneNodeDestroyed.AddListener(HandleSourceLost);
        possessed.OnSceneNodeDestroyed.AddListener(HandlePossessedLost);
        source.vehicleComponents.battleVehiclePawn!.SpawnDefaultController();
        possessed.VehicleBuffContainer!.AddBuff(wayBack = new BackToSourceVehicleSkill());
        possessed.vehicleComponents.battleVehiclePawn!.ToPlayer();
        NotifyPossessionChanged(EUnpossessReason.None);
    }

    private void HandleSourceLost() => End(EUnpossessReason.SourceDestroyed, source);

    private void HandlePossessedLost() => End(EUnpossessReason.PossessedDestroyed, possessed);

    /// <param name="reason">Passed to the listeners.</param>
    /// <param name="skipped">A vehicle that is lost, and gets no new driver.</param>
    private void End(EUnpossessReason reason, VehicleInitSystem? skipped)
    {
        Release();
        if (possessed != skipped && IsInCombat(possessed))
            possessed.vehicleComponents.battleVehiclePawn!.SpawnDefaultController();

        if (source != skipped && IsInCombat(source))
            source.vehicleComponents.battleVehiclePawn!.ToPlayer();
        else
            (BaseInitSystem.MainPlayer, PlayerGameData.playerIdentity) = (prevMainPlayer, prevPlayerIdentity);

        Finish(reason);
    }

    private void Release()
    {
        possessed.VehicleBuffContainer?.Drop(ref wayBack, interrupted: true);
        source.OnSceneNodeDestroyed.RemoveListener(HandleSourceLost);
        possessed.OnSceneNodeDestroyed.RemoveListener(HandlePossessedLost);
    }

    private void Finish(EUnpossessReason reason)
    {
        LocalPlayerController.Instance?.CameraManager.ReleaseParked(source);
        Instance = null;
        ViewSessionService.End(this);
        NotifyPossessionChanged(reason);
    }

    private void NotifyPossessionChanged(EUnpossessReason reason) =>
        VtrEventManager.DispatchEvent(new PossessionChangedEvent { isActive = Instance == this, sourceVehicle = source, possessedVehicle = possessed, endReason = reason });
}
