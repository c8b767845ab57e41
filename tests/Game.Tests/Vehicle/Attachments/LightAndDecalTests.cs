/*
 * Tests a vehicle's lights and what players put on its surface: decals, decorative items and gun
 * marks. The light tests set the vehicleLight option, drive or hand over vehicles, and read the
 * lit kinds through Lit. The decal tests fill a placement, run the asynchronous apply to its end,
 * and inspect the bindings in VehicleDecalComponent. Textures load in the background, so tests
 * that need one first wait until its manager can deliver it. Applying a placement again replaces
 * what the last one created, which the tests use to check the clean-up.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Workshop;
using Xunit;
using static Vantrel.Core.EVehicleLightType;

namespace Vantrel.Tests.Vehicle.Attachments;

public sealed class LightAndDecalTests : IDisposable
{
    private readonly TestField _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    /// <summary>
    /// The two flags say whether the player's own vehicle and a friend's vehicle light up. With
    /// player_only, that is true and false: the friend's lights must start to work once the player
    /// takes it over, and stop when he goes back.
    /// </summary>
    [Theory]
    [InlineData(EVehicleLight.closed, false, false)]
    [InlineData(EVehicleLight.player_only, true, false)]
    [InlineData(EVehicleLight.all_players, true, true)]
    public void The_setting_says_whose_lights_work_and_a_takeover_changes_whose_they_are(EVehicleLight setting, bool own, bool other)
    {
        CommonDataManager.Instance.GetMiscSetting().vehicleLight = setting;
        VehicleInitSystem player = _field.Spawn("t34_85", isPlayer: true), friend = _field.Spawn("t34_85", new Vector3(20, 0, 0), player.OwnerTeam);
        Game.Run(2);
        // The brake light serves as the probe because a vehicle that stands still shows it.
        Assert.Equal((own, other), (Lit(player).Contains(BrakeLight), Lit(friend).Contains(BrakeLight)));

        HandOver(player, friend);
        Game.Run(1);
        Assert.Equal(own, Lit(friend).Contains(BrakeLight));
        HandOver(friend, player);
        Game.Run(1);
        Assert.Equal((own, other), (Lit(player).Contains(BrakeLight), Lit(friend).Contains(BrakeLight)));

        static void HandOver(VehicleInitSystem from, VehicleInitSystem to)
        {
            // The old vehicle gets a default controller before the player moves on, so it is not
            // left without one.
            from.vehicleComponents.battleVehiclePawn!.SpawnDefaultController();
            to.vehicleComponents.battleVehiclePawn!.ToPlayer();
        }
    }

    [Fact]
    public void Lights_follow_the_switch_and_the_driving_and_a_wreck_stays_dark()
    {
        CommonDataManager.Instance.GetMiscSetting().vehicleLight = EVehicleLight.all_players;
        VehicleInitSystem tank = _field.Spawn("ru251");
        VehicleLightManagementAttachment lights = tank.Entity!.Get<VehicleLightManagementAttachment>()!;
        // Drive writes the input itself, so the pawn is first released from its controller.
        tank.basePawn!.UnPossessed();
        Assert.Equal([BrakeLight], Drive(0, 0));
        // ToggleBeam steps through three states: low beam, low with high beam, and off. The third
        // call below therefore leaves no beam or position light on in the reversing check.
        lights.ToggleBeam();
        Assert.Equal([LowBeam, PositionLight], Drive(1, 0));
        lights.ToggleBeam();
        Assert.Equal([LowBeam, HighBeam, RightBlinker, PositionLight], Drive(1, 0.5f));
        lights.ToggleBeam();
        lights.ToggleBlinkerManualOn(isLeft: true);
        // The vehicle has just been driven forwards, so these first 2 seconds may still go into
        // braking. Only the state after the second call is checked.
        Drive(-1, 0);
        Assert.Equal([LeftBlinker, ReverseLight], Drive(-1, 0));

        tank.basePawn.OnDeadActionCalled(EDeadActionType.Normal);
        Assert.Empty(Drive(0, 0));
        Assert.Empty(Game.Errors);

        // Holds the given input for 100 steps of 0.02 seconds, 2 seconds in all, writing it again
        // before each step, and returns the lights that are then lit.
        EVehicleLightType[] Drive(float throttle, float steer)
        {
            for (int frame = 0; frame < 100; frame++)
            {
                VehicleInput input = tank.vehicleComponents.vehicleController!.vehicleInput!;
                (input.accelG, input.steerG) = (throttle, steer);
                Game.Run(0.02f);
            }

            return Lit(tank);
        }
    }

    [Fact]
    public void A_lamp_that_comes_later_works_with_those_that_are_there()
    {
        CommonDataManager.Instance.GetMiscSetting().vehicleLight = EVehicleLight.all_players;
        VehicleInitSystem tank = _field.Spawn("t34_85");
        Game.Run(1);
        VehicleLightManagementAttachment lights = tank.Entity!.Get<VehicleLightManagementAttachment>()!;
        VehicleLightAttachment own = tank.vehicleComponents.GetAttachments<VehicleLightAttachment>()[0];
        // The later lamp must find surfaces of its own without taking any from a lamp that was
        // there before, so this count has to stay the same.
        int surfaces = own.Component!.GetMeshRenderers().Count;
        Assert.False(lights.HasLightType(ReverseLight));

        SceneObject place = Scene.Create("lamp", tank.InstanceMesh!.Transform);
        var lamp = new VehicleLightAttachment { lightType = ReverseLight, lightTransform = place.Transform };
        place.Add<VehicleLightAttachmentMonoComponent>(part => part.lightAttachmentSlot.attachment = lamp).Initialize(tank);
        tank.vehicleComponents.attachments.Add(lamp);
        // The light management learns of the new lamp through this call, so it has to come after
        // the lamp is initialized and in the list.
        tank.vehicleComponents.NotifyAttachmentsChanged();
        Game.Run(1);
        Assert.True(lights.HasLightType(ReverseLight));
        Assert.NotEmpty(lamp.Component!.GetMeshRenderers());
        Assert.Equal(surfaces, own.Component.GetMeshRenderers().Count);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Every_vehicle_that_drives_has_a_hatch_and_lights_and_those_for_the_road_have_all_kinds()
    {
        // Index supplies the running number that places the vehicles 15 units apart, starting at
        // 0.
        foreach ((int place, string guid) in Roster.Tracked.Select(static info => info.GetLoadGUID()).Concat(Roster.Wheeled).Index())
        {
            VehicleComponents parts = _field.Spawn(guid, new Vector3(place * 15, 0, 0)).vehicleComponents;
            HashSet<EVehicleLightType> kinds = [.. parts.GetAttachments<VehicleLightAttachment>().Select(static light => light.lightType)];
            Assert.True(parts.TryGetAttachment(out VehicleHatchAttachment? hatch) && hatch.activeParts.Length > 0, $"{guid} has no hatch");
            // Wheeled vehicles need each kind in the enumeration; for tracked ones, three kinds
            // are enough.
            Assert.True(kinds.IsSupersetOf(Roster.Wheeled.Contains(guid) ? Enum.GetValues<EVehicleLightType>() : [LowBeam, PositionLight, BrakeLight]), $"{guid} lacks a light");
        }

        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Decals_paint_their_own_part_all_stale_ones_go_and_a_bad_slot_hides_only_itself()
    {
        Game.RunUntil(() => VehicleDecalDataManager.Instance.TryGetTextureInfo("star", out _), atMostSeconds: 10);
        VehicleInitSystem tank = _field.Spawn("t34_85");
        // Part 99 does not exist, so slot 1 gets a binding with an inactive object. The unknown
        // decal in slot 4 gets no binding at all, which leaves three.
        var placement = new VehicleDecalPlacementData { slots = [Slot(1, "star", part: 99), Slot(2, "star", part: 1), Slot(3, "star", part: 0), Slot(4, "unknown", part: 0)] };
        // The spread copies the list, so the old bindings can still be examined after the next
        // Apply.
        List<DecalRuntimeBindingData> first = [.. Apply()];
        Assert.Equal([false, true, true], first.Select(binding => binding.instanceObject!.Active));

        TurretController turret = tank.vehicleComponents.mainTurretController!;
        Assert.True(first[1].instanceTransform.IsBelow(turret.turretTransform!));
        // A decal on the turret may paint what hangs below the turret, but not the gun, although
        // the gun is below it too.
        Assert.All(Receivers(first[1]), seen => Assert.True(seen.IsBelow(turret.turretTransform!) && !seen.IsBelow(turret.gunTransform!)));
        Assert.All(Receivers(first[2]), seen => Assert.True(seen.IsBelow(tank.vehicleComponents.mainBodyTransform!)));

        // With a known decal in all slots, the fourth one gets a binding as well, and the objects
        // of the first round must be gone.
        placement.slots.ForEach(slot => slot.decalGuid = "wolf");
        Assert.Equal(["wolf", "wolf", "wolf", "wolf"], Apply().Select(binding => binding.texName));
        Assert.All(first, binding => Assert.Null(binding.instanceObject));

        static VehicleDecalPlacementData.SlotData Slot(int id, string decal, int part) => new() { slotId = id, decalGuid = decal, attachedIndex = part };

        // Throws on an empty list, because Assert.All would pass without having checked anything.
        static IEnumerable<Transform> Receivers(DecalRuntimeBindingData binding) =>
            binding.instanceObject!.GetBelow<DecalProjector>()!.Receivers is [_, ..] all ? all.Select(renderer => renderer.Transform) : throw new InvalidOperationException("It paints nothing.");

        List<DecalRuntimeBindingData> Apply()
        {
            Game.RunUntilCompleted(tank.AsyncApplyDecal(placement, null));
            Game.Run(0.04f);
            return tank.Entity!.Get<VehicleDecalComponent>()!.DecalBindings;
        }
    }

    [Fact]
    public void A_part_as_a_decoration_has_no_armour_and_its_attachments_become_the_vehicle_s()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        int own = tank.vehicleComponents.attachments.Count, plates = tank.GetHitBoxes().Count;

        // The garage does not offer a whole turret as a decoration, but a package may contain an item with the same model.
        DIYBaseData turret = DesignBuilder.Part("panther_g-turret");
        // The added hyphen gives the item an identifier of its own while it still loads the
        // turret's model.
        var thing = new DIYItemData { itemGUID = $"{turret.itemGUID}-" };
        Assert.Equal(turret.ABLoadUri, thing.ABLoadUri);
        DIYDataManager.Instance.AddData(thing);
        // Only the first slot may yield a binding: the second names an unknown item, and the third
        // names the real turret part, which is not accepted as a decoration.
        var placement = new VehicleDecalPlacementData { slots = [new() { itemGuid = thing.itemGUID, attachedIndex = 1 }, new() { slotId = 1, itemGuid = "unknown" }, new() { slotId = 2, itemGuid = turret.itemGUID }] };
        Game.RunUntilCompleted(tank.AsyncApplyDecal(placement, null));
        Game.Run(0.1f);

        DecalRuntimeBindingData binding = Assert.Single(tank.Entity!.Get<VehicleDecalComponent>()!.DecalBindings);
        SceneObject item = binding.instanceObject!;
        Assert.Equal((EDecalRuntimeType.Object, true, true), (binding.decalRuntimeType, item.ActiveInTree, item.Transform.IsBelow(tank.vehicleComponents.mainTurretController!.turretTransform!)));
        Assert.Null(item.GetBelow<HitBox>());
        Assert.Null(item.GetBelow<Collider>());
        // New attachments are appended, so skipping the vehicle's own count leaves just those that
        // came with the item.
        Assert.NotEmpty(tank.vehicleComponents.attachments.Skip(own));
        Assert.All(tank.vehicleComponents.attachments.Skip(own), attachment => Assert.True(attachment.sceneNode!.Transform.IsBelow(item.Transform)));

        // The item is hidden together with the vehicle's exterior.
        VehicleExteriorManagementAttachment exterior = tank.Entity.Get<VehicleExteriorManagementAttachment>()!;
        exterior.AddHideObject(this);
        Assert.False(item.GetBelow<MeshRenderer>()!.Enabled);
        exterior.RemoveHideObject(this);
        Assert.True(item.GetBelow<MeshRenderer>()!.Enabled);

        // Applying an empty placement must undo all of it: the attachment and hit box counts
        // return to their starting values and the item is destroyed.
        placement.slots.Clear();
        Game.RunUntilCompleted(tank.AsyncApplyDecal(placement, null));
        Game.Run(0.1f);
        Assert.Equal((own, plates, true), (tank.vehicleComponents.attachments.Count, tank.GetHitBoxes().Count, item.IsGone));

        placement.slots.Add(new() { itemGuid = DesignBuilder.Part("item-drum").itemGUID });
        Game.RunUntilCompleted(tank.AsyncApplyDecal(placement, null));
        tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        List<MeshRenderer> burnt = [.. tank.Entity.Get<VehicleDecalComponent>()!.ItemRenderers];
        Assert.NotEmpty(burnt);
        // A red share below 1 in the overriding base colour shows that the wreck's darkening
        // reaches added items as well.
        Assert.All(burnt, static renderer => Assert.True(renderer.Overrides.TryGet(ShaderProperty.Id("_BaseColor"), out Vector4 shade) && shade.X < 1));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_gun_mark_lies_on_both_sides_of_the_barrel_and_none_outlives_its_removal()
    {
        Game.RunUntil(() => GunMarkManager.Instance.GetTexture("rings", 2) is not null, atMostSeconds: 10);
        VehicleInitSystem tank = _field.Spawn("tiger_e");
        tank.vehicleGunMarkData = new VehicleGunMarkData { gunMarkDataGuid = "rings", variantIndex = 2, forwardOffset = 1 };
        GunMarkComponent mark = tank.GetOrCreateGunMarkComponent();
        mark.AsyncApplyGunMark().Forget("Painting");
        // The removal comes while the painting is still under way. The painting must notice this
        // when it resumes, or a mark would appear after its removal.
        mark.RemoveGunMark();
        Game.Run(0.5f);
        Assert.Empty(Projectors());

        mark.AsyncApplyGunMark().Forget("Painting");
        Game.Run(0.5f);
        Transform barrel = tank.vehicleComponents.mainTankFire!.Config.gunDym!;
        // In the barrel's own space, the two projectors face along -1 and 1 on the X axis, so they
        // paint from opposite sides.
        Assert.Equal([-1, 1], Projectors().Select(projector => MathF.Round(barrel.DirectionToLocal(projector.Transform.Forward).X)));
        Assert.All(Projectors(), projector => Assert.True(projector.Transform.IsBelow(barrel)));

        // Inactive projectors are collected too, so a mark that was merely hidden would still
        // count as left over.
        static List<DecalProjector> Projectors() => Scene.Collect<DecalProjector>(inactive: true);
    }

    /// <summary>
    /// Several lamps of one kind count once, and the kinds are sorted by enumeration value.
    /// Expected lists have to follow that order.
    /// </summary>
    private static EVehicleLightType[] Lit(VehicleInitSystem tank) =>
        [.. tank.vehicleComponents.GetAttachments<VehicleLightAttachment>().Where(light => light.Component!.isLightOn.Get()).Select(light => light.lightType).Distinct().Order()];
}
