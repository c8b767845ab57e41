/*
 * Checks that a unit keeps its state while a FreeLookSession takes the player's view away and
 * after it gives it back. Each test starts a play field battle through Drive, brings the unit into
 * a distinctive state and records it, calls LookAway, lets time or input pass, and compares again
 * after Exit. The tests for tank, soldier and displays also check during the session, so a unit
 * that is disturbed and then restored fails too. ModeTests supplies the game and checks its log at
 * the end.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Aircraft;
using Vantrel.Tests.Infantry;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

/// <summary>The player looks at something else for a while, and time runs on. He finds his unit as he left it.</summary>
public sealed class LookAwayTests : ModeTests
{
    private readonly FreeLookSession _session = new(cameraPlayerUid: -500);

    /// <summary>
    /// The battlefield already exists here, because the base class is built before this body runs.
    /// The setting has to be written before Drive starts a battle.
    /// </summary>
    public LookAwayTests() => CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();

    [Fact]
    public void A_tank_keeps_its_aim_its_lights_and_its_followers_and_the_player_looks_through_the_same_sight()
    {
        VehicleInitSystem tank = Drive<VehicleInitSystem>("t34_85");
        OfflineBotBattlePlayer friend = Join(7, tank.OwnerTeam, TestField.Info("t34_85"));
        // The friend must be alive before the order to follow is sent, as the test later looks for
        // that task on his vehicle.
        Game.RunUntil(() => friend.IsAlive, atMostSeconds: 20);
        VtrEventManager.DispatchEvent(new ClientTacticActionClickEvent { ClientTacticAction = EClientTacticAction.FollowMe });
        VehicleLightManagementAttachment lights = tank.Entity!.Get<VehicleLightManagementAttachment>()!;
        lights.ToggleBeam();

        // The mark is fixed in the world but laid out from the tank: 300 to the side and 100 along
        // its nose, about 72 degrees off, so the turret has to turn well away from its rest
        // position.
        Vector3 mark = tank.GetPosition() + Vector3.Transform(new Vector3(300, 10, 100), tank.GetRotation());
        VehicleCameraPlugin view = tank.vehicleComponents.playerCamera!;
        view.ToggleZoomState();
        // Thirty steps of 0.2 seconds hold the view on the mark for 6 seconds while the gun comes
        // round.
        for (int i = 0; i < 30; i++)
        {
            view.SetCameraDirection(mark);
            Game.Run(0.2f);
        }

        // Zoom and sight elevation are moved off their defaults, since a view that was merely
        // reset would otherwise look the same as one that was restored.
        view.Zoom!.ZoomChange(3);
        ((ISightOverlaySource)LocalPlayerController.Instance!.CameraManager.CurrentRig!.CameraHud).Elevation!.ElevationChange(4);
        Game.Run(3);
        (Vector3 place, Vector3 gun, float lens) = (tank.GetPosition(), Gun(), Eye.FieldOfView);
        var rim = Rim();
        var said = new List<CrewVoiceManager.CrewVoiceType>();
        // Listening starts only now, so the lines of the real start are not recorded. A
        // StartBattle line in the list would mean that the return was treated as a new battle.
        CrewVoiceManager.Instance.OnLineStarted.AddListener(line => said.Add(line.Type));

        LookAway();
        // W now belongs to the free camera. If it still reached the tank, 8 seconds would carry it
        // far beyond the 0.5 that AssertAsItWas allows.
        Game.Hold(Key.W);
        Game.Run(8);
        Game.LetGo(Key.W);
        AssertAsItWas();
        Assert.True(lights.HasLightType(EVehicleLightType.LowBeam) && tank.Entity.Get<WheelParticleComponent>() is not null);

        Assert.True(_session.Exit());
        Game.Run(2);
        AssertAsItWas();
        Assert.True(view.IsInSight);
        Assert.Equal(lens, Eye.FieldOfView, 0.5f);
        Assert.Equal(rim, Rim());
        // The direction is worked out from where the eye is now, so a small shift of the camera
        // does not count as a lost aim.
        Assert.InRange(Turn.Between(Eye.Transform.Forward, mark - Eye.Transform.Position), 0, 3);
        Assert.True(friend.Vehicle!.TryGetCommanderTask(out CommanderTask? task) && task.CommanderTaskType.Get() == ECommanderTaskType.Follow);
        Assert.DoesNotContain(CrewVoiceManager.CrewVoiceType.StartBattle, said);

        Vector3 Gun() => tank.vehicleComponents.mainTankFire!.GetFFPoint()!.Forward;

        static (bool, float?, float?) Rim() =>
            (RPNVolumeSystem.Vignette.Enabled, RPNVolumeSystem.Vignette.Profile!.VignetteIntensity, RPNVolumeSystem.Vignette.Profile.VignetteSoftness);

        void AssertAsItWas()
        {
            Assert.InRange(Vector3.Distance(place, tank.GetPosition()), 0, 0.5f);
            Assert.InRange(Turn.Between(gun, Gun()), 0, 1);
        }
    }

    /// <summary>
    /// The last number is how far the unit may be from its starting place after 90 seconds. The
    /// helicopter has to stay near, while the aeroplane must keep flying: on a straight course it
    /// would pass 2500 at an average of only 28 per second, so in practice it has to circle.
    /// </summary>
    [Theory]
    [InlineData("mi24", 80, 200)]
    [InlineData("bf109g", 60, 2500)]
    public void An_aircraft_stays_in_the_air_and_its_levers_are_as_they_were(string id, float throttle, float reach)
    {
        var flight = new Flight(Drive<FlightInitSystem>(id));
        Game.Run(2);
        flight.Sim.throttle = throttle;
        // Taking the height out of the nose direction gives a level aim, so that a climb or dive
        // under way is not what the session inherits.
        flight.Aim = flight.Nose with { Y = 0 };
        flight.Sim.flapType.Set(FlapType.Combat);
        Vector3 place = flight.Body.Position, aim = flight.Aim;

        LookAway();
        Game.Run(90);
        Assert.True(flight.Unit.IsAlive);
        Assert.InRange(Vector3.Distance(place, flight.Body.Position), 0, reach);

        Assert.True(_session.Exit());
        // The throttle is compared exactly, so any correction made while the player looked away
        // must be undone by the time Exit returns.
        Assert.Equal((throttle, false, FlapType.Combat), (flight.Sim.throttle, flight.Sim.isHovered.Get(), flight.Sim.flapType.Get()));
        Assert.InRange(Turn.Between(aim, flight.Aim), 0, 1);
    }

    [Fact]
    public void A_soldier_crouches_on_behind_his_wall_with_the_same_weapon_in_hand_and_aims_as_long_as_the_player_wants()
    {
        ArmyInitSystem soldier = Drive<ArmyInitSystem>("brandt");
        Game.Run(1);
        soldier.Player!.SelectWeapon(1);
        Game.Press(Key.C);
        Game.Run(2);
        Assert.Equal((EArmyMoveState.Crouch, 1), State());
        Vector3 place = soldier.GetPosition();
        // The button goes down and stays down across LookAway. The release comes while the session
        // is still active, and must have reached the soldier by the time the player is back.
        Aim(InputEventKind.MouseDown);

        LookAway();
        Game.Hold(Key.W);
        Game.Run(15);
        Game.LetGo(Key.W);
        Assert.Equal((EArmyMoveState.Crouch, 1), State());
        Assert.True(soldier.Parts.playerData.IsAimIntentHeld);
        Aim(InputEventKind.MouseUp);
        Assert.True(_session.Exit());
        Game.Run(1);
        Assert.Equal((EArmyMoveState.Crouch, 1), State());
        Assert.InRange(Vector3.Distance(place, soldier.GetPosition()), 0, 0.1f);
        Assert.False(soldier.Parts.playerData.IsAimIntentHeld);

        // The event goes into the device queue and is only handled as the game runs, hence the
        // half second after it.
        void Aim(InputEventKind button)
        {
            Game.Host.Service<InputDevices>().Queue(new InputEvent(button) { Position = new Vector2(500), Code = (int)MouseButton.Right });
            Game.Run(0.5f);
        }

        (EArmyMoveState, int) State() => (soldier.State, soldier.Parts.driver.CurrentWeaponId);
    }

    [Theory]
    [InlineData("m1a1", nameof(ApsOverlayCtrl), nameof(TankUICtrl))]
    [InlineData("gepard", nameof(GroundAARadarOverlayCtrl), nameof(TankUICtrl))]
    [InlineData("elco80", nameof(TankUICtrl))]
    [InlineData("kestrel", nameof(TankUICtrl))]
    [InlineData("bf109g", nameof(FlightEffectOverlayCtrl), nameof(FlightUICtrl))]
    [InlineData("brandt", nameof(ArmyUICtrl), nameof(ArmyXmlCtrl))]
    public void The_displays_of_his_unit_are_there_once_while_he_looks_out_of_it_and_gone_when_he_does_not(string id, params string[] own)
    {
        // The names must be listed in ordinal order with none after VehicleBaseUICtrl, because
        // Displays sorts that way and the lists are compared item by item. A display that exists
        // twice makes the list longer and fails as well.
        string[] all = [.. own, nameof(VehicleBaseUICtrl)];
        BaseInitSystem unit = Drive<BaseInitSystem>(id);
        Game.Run(2);
        Assert.Equal(all, Displays());

        // Closing the settings must not add a second set of displays here, nor bring any back
        // during the session below.
        CommonDataManager.SettingCallbacks.OnSettingsClosed.Invoke();
        Game.Run(0.5f);
        Assert.Equal(all, Displays());

        LookAway();
        CommonDataManager.SettingCallbacks.OnSettingsClosed.Invoke();
        Game.Run(0.5f);
        Assert.Empty(Displays());
        Assert.True(_session.Exit());
        Game.Run(0.5f);
        Assert.Equal(all, Displays());

        // A default controller takes the pawn from the player without any session, and the
        // displays must follow possession in the same way.
        unit.basePawn!.SpawnDefaultController();
        Game.Run(0.5f);
        Assert.Empty(Displays());
        LocalPlayerController.Instance!.Possess(unit.basePawn);
        Game.Run(0.5f);
        Assert.Equal(all, Displays());

        Player.Kill();
        Game.Run(1);
        Assert.Empty(Displays());

        static string[] Displays() =>
        [
            .. GameWorldRunner.World!.Entities.Values.SelectMany(static entity => entity.Components).Where(static part => part is VehicleBaseUICtrl or TankUICtrl or FlightUICtrl
                or ArmyUICtrl or ArmyXmlCtrl or FlightEffectOverlayCtrl or FlightRadarOverlayCtrl or GroundAARadarOverlayCtrl or ApsOverlayCtrl)
                .Select(static part => part.GetType().Name).Order(StringComparer.Ordinal)
        ];
    }

    private static Camera Eye => CamManager.Instance.GetGameCamera()!;

    /// <summary>
    /// The vehicle has to be chosen before the fight starts. The cast fails if the id does not
    /// belong to the type asked for.
    /// </summary>
    private T Drive<T>(string id) where T : BaseInitSystem
    {
        PlayerGameData.SelectedVehicleInfo = TestField.Info(id);
        FightOn("proving-ground", new PlayFieldGameMode());
        return (T)Player.Vehicle!;
    }

    /// <summary>
    /// Entering is not finished when Enter returns, so the tests go on only once the session
    /// reports itself active.
    /// </summary>
    private void LookAway()
    {
        Assert.True(_session.CanEnter());
        _session.Enter(null);
        Game.RunUntil(_session.IsActive.Get, atMostSeconds: 2);
    }
}
