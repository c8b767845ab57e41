using Vantrel.Core.FPS;
using ArmyWeaponSlotCommandContainer = Vantrel.Core.CommandContainer<Vantrel.Core.ArmyWeaponSlotBaseCommand, Vantrel.Core.ArmyWeaponSlotGameMode>;

namespace Vantrel.Core;

/// <summary>Editor for the grip of the garage's soldier on a weapon. It keeps the undo history; its panel does the editing.</summary>
public sealed class ArmyWeaponSlotGameMode : BaseGameMode
{
    public const int CameraPlayerUid = -120;
    public const float FocusHeight = 1.25f, CameraDistance = 2.2f;

    private const float CameraSideOffset = 0.6f;

    /// <summary>Slower than the camera's usual speed, which is meant for a battlefield.</summary>
    private const float CameraMoveSpeed = 0.12f;

    private readonly ArmyWeaponSlotCommandContainer _commands;

    // Stored separately, since the soldier no longer exists after a failed load.
    private readonly VehicleInfo _soldierInfo;
    private readonly (Vector3 Position, Quaternion Rotation) _stand;
    private bool _hasEnded;

    /// <param name="soldier">The garage's soldier, who must be fully assembled.</param>
    public ArmyWeaponSlotGameMode(ArmyInitSystem soldier)
    {
        Soldier = soldier;
        (_soldierInfo, _stand) = (soldier.soliderInfo!, (soldier.GetPosition(), soldier.GetRotation()));
        _commands = new ArmyWeaponSlotCommandContainer(this);
    }

    /// <summary>
    /// Raised after the soldier was reloaded with another weapon. The session is bound to the new soldier, unless the load failed.
    /// </summary>
    public StableEvent OnSoldierChanged { get; } = new();

    public StableEvent OnCommandsChanged { get; } = new();

    public ArmyWeaponSlotEditSession Session { get; } = new();
    public ArmyInitSystem Soldier { get; private set; }

    /// <summary>Null until the camera is ready.</summary>
    public FreeCameraInitSystem? FreeCamSystem { get; private set; }

    public bool IsLoadingSoldier { get; private set; }
    public override bool IsContentEditor => true;
    public override bool WouldLoseWork => !Session.IsSaved;

    public override bool IsOfflineMode() => true;
    public override bool IsLockPlayerMouseInput() => false;

    public override void OnStartNode()
    {
        base.OnStartNode();
        BindSession();
        CreateFreeCamera();
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        _hasEnded = true;
        IsLoadingSoldier = false;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.ARMY_WEAPON_SLOT_PANEL);
        _commands.Clear();
        Session.Unbind();
    }

    public WeaponInfo? GetCurrentWeaponInfo() => Soldier.IsGone ? null : Soldier.weaponInfos.FirstOrDefault();

    public ArmyWeaponSlotCommandContainer GetCommands() => _commands;

    public void ExecuteCommand(ArmyWeaponSlotBaseCommand command)
    {
        _commands.ExecuteCommand(command);
        OnCommandsChanged.Invoke();
    }

    public void RollCommand()
    {
        if (_commands.RollCommand(out _))
            OnCommandsChanged.Invoke();
    }

    public void ReDoCommand()
    {
        if (_commands.ReDoCommand(out _))
            OnCommandsChanged.Invoke();
    }

    /// <summary>Reloads the soldier with this weapon in both slots, and clears the undo history.</summary>
    public void LoadWeapon(WeaponInfo weaponInfo)
    {
        if (IsLoadingSoldier)
            return;

        IsLoadingSoldier = true;
        Session.Unbind();
        _commands.Clear();
        OnCommandsChanged.Invoke();
        if (!Soldier.IsGone)
            Soldier.ManualDestroy();

        CreateVehicleUtility.CreateArmyBot(_soldierInfo, _stand.Position, _stand.Rotation, TeamManager.Team.none, isAttack: false, unit =>
        {
            Soldier = (ArmyInitSystem)unit;
            Soldier.InstanceNetType = InstanceNetType.Garage;
            Soldier.weaponInfos = [weaponInfo, weaponInfo];
            unit.OnVehicleLoaded.AddListener(HandleSoldierLoaded);
            unit.OnVehicleFailed.AddListener(HandleSoldierFailed);
            CreateVehicleUtility.OpenVehicleLoading(unit);
        });
    }

    private void BindSession() => Session.Bind(Soldier.Container!, Soldier.Container!.weapons[0]);

    private void CreateFreeCamera()
    {
        Vector3 focus = _stand.Position + Vector3.UnitY * FocusHeight, place = focus + Vector3.Transform(new Vector3(CameraSideOffset, 0, CameraDistance), _stand.Rotation);
        BattlePlayerManager.Instance.CreateFreeCameraPlayer(CameraPlayerUid, place, Turn.Look(focus - place), unit =>
        {
            unit.UIMode = FreeCameraUIMode.NoUI;
            unit.OnVehicleLoaded.AddListener(() => HandleCameraLoaded(unit, focus));
        });
    }

    private void HandleCameraLoaded(FreeCameraInitSystem unit, Vector3 focus)
    {
        if (_hasEnded || unit.CameraController is not { } camera)
            return;

        FreeCamSystem = unit;
        (camera.moveScale, camera.StaysAboveGround) = (CameraMoveSpeed, false);
        camera.MoveTo(focus);
        camera.SetDistance(CameraDistance);
        camera.SnapPose();
        GarageManager.Instance.RemoveSceneCamera();
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.ARMY_WEAPON_SLOT_PANEL);
    }

    private void HandleSoldierLoaded()
    {
        if (_hasEnded)
            return;

        IsLoadingSoldier = false;
        BindSession();
        OnSoldierChanged.Invoke();
    }

    /// <summary>Called when the soldier could not be loaded. The editor stays open, so that the player can choose another weapon.</summary>
    private void HandleSoldierFailed()
    {
        if (_hasEnded)
            return;

        IsLoadingSoldier = false;
        GameDialog.ShowToast(LocalizationManager.Get("Error"));
        OnSoldierChanged.Invoke();
    }
}

public abstract class ArmyWeaponSlotBaseCommand : BaseGameModeCommand<ArmyWeaponSlotGameMode>;

/// <summary>One edit of a grip. It is recorded after the edit was made, so the first execution does nothing.</summary>
public sealed class ArmyWeaponSlotEditCommand(ArmyWeaponSlotSnapshot before, ArmyWeaponSlotSnapshot after) : ArmyWeaponSlotBaseCommand
{
    public override void OnExecute(ArmyWeaponSlotGameMode gameMode, bool isReDo)
    {
        if (isReDo)
            gameMode.Session.Restore(after);
    }

    public override void OnRollExecute(ArmyWeaponSlotGameMode gameMode) => gameMode.Session.Restore(before);
    public override void Dispose() { }
    public override string GetName() => nameof(ArmyWeaponSlotEditCommand);
}
