using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Cameras;
using Xunit;

namespace Vantrel.Tests.Vehicle.Crew;

public sealed class CommanderTests : IDisposable
{
    private readonly PlayerField _field = new();

    private HeadlessGame Game => _field.Game;
    private VehicleInitSystem Tank => _field.Tank;

    public void Dispose() => _field.Dispose();

    [Theory, InlineData("falk"), InlineData("orlov"), InlineData("reed"), InlineData("falk-plain")]
    public void He_stands_sits_and_ducks_before_the_lid_closes_over_him(string who)
    {
        Assert.Equal(0, Tank.LidAngle, 0.1f);
        CharacterMonoComponent man = Tank.Command(Game, who);
        Assert.InRange(Tank.HandsOff, 0, 0.03f);
        Assert.InRange(Tank.EyeHeight, 0.45f, 0.7f);

        Tank.Crew.ToggleCrewPose();
        Game.Run(1.5f);
        Assert.InRange(Tank.HandsOff, 0, 0.03f);
        Assert.InRange(Tank.EyeHeight, 0.1f, 0.4f);

        Tank.Hatches.ToggleHatch();
        Game.RunUntil(() => Tank.LidAngle < 100, atMostSeconds: 3);
        Assert.InRange(Tank.EyeHeight, -0.5f, -0.16f);
        Game.RunUntil(() => !Tank.Hatches.isTransitingHatch, atMostSeconds: 3);
        Assert.Equal((0, false), (MathF.Round(Tank.LidAngle), man.Object.Active));

        Tank.Hatches.ToggleHatch();
        Game.RunUntil(Tank.Crew.IsCharacterVisible, atMostSeconds: 3);
        Assert.Equal((ECrewPose.Sitting, true), (Tank.Crew.crewPose.Get(), man.Object.Active));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_request_during_a_transition_is_done_after_it()
    {
        Tank.Command(Game);
        Tank.Hatches.SetHatch(false);
        Game.Run(0.5f);
        Tank.Hatches.SetHatch(true);
        Game.RunUntil(() => !Tank.Hatches.isTransitingHatch, atMostSeconds: 8);
        Game.Run(1.5f);
        Assert.InRange(Tank.LidAngle, 120, 180);
        Assert.InRange(Tank.EyeHeight, 0.45f, 0.7f);
    }

    [Fact]
    public void He_ducks_unseen_too_and_does_not_stand_in_the_lid_when_it_opens()
    {
        Tank.Command(Game);
        Tank.Hatches.ToggleHatch();
        _field.View.ToggleZoomState();
        Game.RunUntil(() => !Tank.Hatches.isTransitingHatch, atMostSeconds: 6);
        _field.View.ToggleZoomState();
        Game.Run(0.5f);

        Tank.Hatches.ToggleHatch();
        Game.Run(0.06f);
        Assert.InRange(Tank.EyeHeight, -0.5f, -0.16f);
        Assert.True(Tank.HandsOff > 0.1f, "his hands lie under the lid");
    }

    [Fact]
    public void He_looks_where_the_gun_aims_smiles_at_a_kill_and_leans_when_the_tank_brakes()
    {
        VehicleInitSystem bot = _field.Spawn("ru251", new Vector3(30, 0, 0));
        CharacterMonoComponent man = bot.Command(Game);
        TankFire gun = bot.vehicleComponents.mainTankFire!;
        gun.DestroyVehicle(Tank);
        Game.Run(0.5f);
        Assert.Equal(1, man.vrm10Instance!.GetWeight(ExpressionKey.Happy));
        Game.Run(2.5f);
        Assert.Equal(0, man.vrm10Instance.GetWeight(ExpressionKey.Happy));

        Vector3 eyes = man.GetHumanoidBone(HumanBone.RightEye)!.Position - man.GetHumanoidBone(HumanBone.LeftEye)!.Position;
        Vector3 toTarget = bot.vehicleComponents.mainTurretController!.GetTargetPos() - man.Transform.Position;
        Assert.InRange(Turn.Between(Vector3.Cross(eyes, Vector3.UnitY), toTarget with { Y = 0 }), 0, 3);

        float upright = HeadAhead(), furthest = upright;
        bot.GetRigidbody()!.Velocity = Vector3.UnitZ * 14;
        for (int frame = 0; frame < 150; frame++)
        {
            Game.Run(0.02f);
            furthest = MathF.Max(furthest, HeadAhead());
        }

        Assert.InRange(furthest - upright, 0.02f, 0.2f);
        Assert.InRange(bot.HandsOff, 0, 0.03f);

        float HeadAhead() => man.Transform.ToLocal(man.GetHumanoidBone(HumanBone.Neck)!.Position).Z;
    }

    [Fact]
    public void The_wheel_leads_over_his_shoulder_into_his_eyes_and_on_into_the_sight()
    {
        Tank.Command(Game);
        var seen = new List<EFpCameraType>();
        for (int notch = 0; notch < 60 && !_field.View.IsInSight; notch++)
        {
            seen.Add(_field.View.fpCameraType.Get());
            if (seen[^1] == EFpCameraType.CrewEye && Tank.Crew.TryGetEyePosition(out Vector3 eyes))
                Assert.InRange(Vector3.Distance(_field.Eye.Position, eyes), 0, 0.02f);
            _field.Scroll(1);
            Game.Run(0.1f);
        }

        Assert.Equal([EFpCameraType.CrewPelvis, EFpCameraType.CrewEye], seen.Distinct());
        Assert.Equal(EPlayerCameraMode.GroundSight, _field.View.ActiveMode);
    }

    [Fact]
    public void The_interior_replaces_the_hull_and_makes_way_for_the_sight()
    {
        VehicleInteriorManagementAttachment inside = ShowInterior();
        SceneObject room = Tank.Object.GetBelow<VehicleInteriorMonoComponent>()!.Object;
        Assert.DoesNotContain(_field.Parts.renderers, renderer => renderer.Enabled);
        Assert.InRange(Vector3.Distance(_field.Eye.Position, inside.GetCameraSlots()[0].transform!.Position), 0, 0.02f);

        _field.View.ToggleZoomState();
        Game.Run(0.5f);
        Assert.False(room.Active);
        Assert.InRange(Vector3.Distance(_field.Eye.Position, _field.View.Zoom!.GetGunner().Position), 0, 0.05f);

        _field.View.ToggleZoomState();
        Game.Run(0.5f);
        Assert.True(room.Active);
        Assert.Empty(Game.Errors);
    }

    [Theory, InlineData("loading"), InlineData("standing"), InlineData("ducking"), InlineData("inside")]
    public void Dying_leaves_nothing_behind(string state)
    {
        if (state == "loading")
            Tank.commanderCrewData.Set(new CrewData { vrmCharacterGuid = "falk" });
        else
            Tank.Command(Game);
        if (state == "ducking")
            Tank.Hatches.ToggleHatch();
        if (state == "inside")
            ShowInterior();

        Tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Game.Run(3.5f);
        Assert.Empty(CharacterManager.Instance.ActiveCharacters);
        Assert.Null(Tank.Object.GetBelow<CharacterMonoComponent>(inactive: true));
        Assert.Null(Tank.Object.GetBelow<VehicleInteriorMonoComponent>());
        Assert.Contains(_field.Parts.renderers, renderer => renderer.Enabled);

        // Components that have been returned to a pool serve the next tank.
        Tank.ManualDestroy();
        VehicleInitSystem next = _field.Spawn("tiger_e", new Vector3(20, 0, 0));
        next.Command(Game);
        Assert.InRange(next.HandsOff, 0, 0.03f);
        Assert.Empty(Game.Errors);
    }

    private VehicleInteriorManagementAttachment ShowInterior()
    {
        VehicleInteriorManagementAttachment inside = Tank.Entity!.Get<VehicleInteriorManagementAttachment>()!;
        inside.ToggleInterior();
        Game.RunUntil(() => _field.View.fpCameraType.Get() == EFpCameraType.InteriorEye, atMostSeconds: 5);
        Game.Run(0.5f);
        return inside;
    }
}
