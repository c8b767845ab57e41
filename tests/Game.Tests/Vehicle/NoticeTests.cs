/*
 * Collects the texts that two global events carry to the player and checks them after a gunner
 * falls, a boat sinks or a soldier is run over. The test framework creates a new instance for each
 * test case, so the constructor subscribes before the test body and Dispose unsubscribes after it.
 * Both listeners fill the same list, in order of arrival.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Infantry;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Vehicle;

/// <summary>What the player reads when a weapon fails or his unit is about to be lost.</summary>
public sealed class NoticeTests : IDisposable
{
    private const float SeaLevel = 12;

    private readonly WeaponFixture _field = new();
    private readonly List<string> _notices = [];
    /// <summary>
    /// The delegates are kept in fields so that Dispose removes the very instances that were added.
    /// </summary>
    private readonly EventDispatcherDelegate<GameModeCenterInformationEvent> _hear;
    private readonly EventDispatcherDelegate<ShowGameNoteEvent> _hearNote;

    public NoticeTests()
    {
        _hear = notice => _notices.Add(notice.Information);
        _hearNote = note => _notices.Add(note.content);
        VtrEventManager.AddListener(_hear);
        VtrEventManager.AddListener(_hearNote);
    }

    /// <summary>
    /// The event manager is static, so listeners left behind would outlive the test. They go first,
    /// before the field is torn down.
    /// </summary>
    public void Dispose()
    {
        VtrEventManager.RemoveListener(_hear);
        VtrEventManager.RemoveListener(_hearNote);
        _field.Dispose();
    }

    [Theory]
    [InlineData("t34_85")]
    [InlineData("elco80")]
    [InlineData("s100")]
    public void A_gun_whose_gunner_has_fallen_names_the_key_that_replaces_him(string guid)
    {
        VehicleInitSystem unit = _field.Player(guid);
        // The gun must be loaded, so that the missing gunner is what keeps it from firing.
        _field.Game.RunUntil(unit.vehicleComponents.mainTankFire!.IsReloaded, atMostSeconds: 40);
        TankFire gun = unit.vehicleComponents.mainTankFire!;
        InternalModule gunner = unit.referenceManager!.InternalModules.Single(man => man.isGunner && man.Component!.ControlledVehicleModule.Contains(gun));
        gunner.Component!.DoDamage(null, 1000);
        // Drops whatever the gunner's death itself announced; the single notice expected below
        // then stems from the attempt to fire.
        _notices.Clear();
        gun.Fire();
        Assert.StartsWith(LocalizationManager.Get("MedKit"), Assert.Single(_notices));
    }

    [Theory]
    [InlineData("elco80")]
    [InlineData("pt76")]
    public void A_boat_that_sinks_warns_its_captain(string guid)
    {
        ShipTests.Flood(SeaLevel);
        VehicleInitSystem boat = _field.Player(guid, new Vector3(0, SeaLevel - 1, 0));
        _field.Game.Run(5);
        // Five quiet seconds afloat show that the later warning comes from the damage and not from
        // lying in water.
        Assert.Empty(_notices);
        foreach (InternalModule cell in boat.referenceManager!.InternalModules.Where(static module => module.moduleType == EInternalModuleType.Bulkhead))
            cell.Component!.DoDamage(null, 1000);
        _field.Game.RunUntil(() => boat.IsDestroyed, atMostSeconds: 60);
        // The list keeps its notices after the boat is lost, so one value of the countdown can
        // still be looked up here.
        Assert.Contains(LocalizationManager.Format("WaterDrownCountDown", 2), _notices);
    }

    [Theory]
    [InlineData(EDamageMode.ModuleBased)]
    [InlineData(EDamageMode.HealthBased)]
    public void A_soldier_who_is_run_over_reads_by_what(EDamageMode mode)
    {
        GameDataManager.DamageMode = mode;
        GameDataManager.PlayerTeam = TeamManager.Team.red;
        VehicleInitSystem tank = _field.Bot("t34_85", new Vector3(0, 0, -25));
        ArmyInitSystem soldier = CreateVehicleUtility.CreateArmyPlayer(TestField.Info("brandt"), Vector3.UnitY * 0.1f, Quaternion.Identity, Troops.Armed());
        _field.Game.RunUntil(() => soldier is { IsLoaded: true, Player.View: not null }, atMostSeconds: 10);
        soldier.basePawn!.GodModeBuffCounter = 0;
        _field.Game.RunUntil(() =>
        {
            // Sets the throttle anew at each evaluation of the condition, to keep the bot driving
            // the 25 m to the soldier.
            tank.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
            return soldier.IsDestroyed;
        }, atMostSeconds: 20);
        _field.Game.Run(3);
        GameDialog_ViewBinding dialog = _field.Game.View<GameDialog_ViewBinding>();
        // Comparing a pair checks in one step that the toast is on screen and that it names the
        // tank.
        Assert.Equal((true, "Destroyed by: T-34-85"), (_field.Game.IsSeen(dialog.Toast), dialog.ToastLabel.Text));
    }
}
