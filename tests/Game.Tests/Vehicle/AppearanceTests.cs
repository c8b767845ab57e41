/*
 * Tests what can be seen of a spawned vehicle: the hiding of its exterior, the occlusion of other
 * vehicles, camouflage with dirt, and the life of its attachments. Each test spawns into a
 * TestField, calls the component under test, and reads the outcome from renderers, material
 * keywords or the field's error list. Camouflage is applied asynchronously, so the tests run the
 * game for 0.1 seconds before they look at a material. The nested FlagAttachment plays an
 * attachment from a package and can be told to throw.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle;

public sealed class AppearanceTests : IDisposable
{
    private static readonly ShaderProperty Ground = ShaderProperty.Id("_CamoBlackTint"), Share = ShaderProperty.Id("_Lerp"), Dirt = ShaderProperty.Id("_DirtRange");

    /// <summary>
    /// xUnit creates this class anew for each test, so vehicles and errors recorded in one test's
    /// field do not reach the next.
    /// </summary>
    private readonly TestField _field = new();

    public void Dispose() => _field.Dispose();

    /// <summary>
    /// Two independent holders hide the exterior here: the player's view and this test as a hide
    /// object. Ending the view alone must leave it hidden; it returns only when the second holder
    /// is removed.
    /// </summary>
    [Fact]
    public void The_outside_stays_hidden_until_the_last_one_lets_go()
    {
        VehicleInitSystem tank = _field.Spawn("tiger_e", isPlayer: true);
        VehicleExteriorManagementAttachment exterior = tank.Entity!.Get<VehicleExteriorManagementAttachment>()!;
        MeshRenderer hull = tank.vehicleComponents.renderers.Find(renderer => renderer.Object.Layer == SceneLayers.VehicleRig)!;
        MeshRenderer plate = tank.referenceManager!.HitBoxs[0].Object.Get<MeshRenderer>()!;
        // True needs the hull, the gun and the tracks to be visible together, whereas false proves
        // only that at least one of them is hidden.
        bool IsShown() => hull.Enabled && tank.vehicleComponents.mainTankFire!.isVisible.Get() && tank.vehicleComponents.trackController!.isVisible.Get();

        tank.ApplyPlayerViewPresentation(new PlayerViewPresentationState(exteriorVisible: false, interiorAllowed: false));
        exterior.AddHideObject(this);
        // The hit box's renderer stays enabled, because hiding the exterior must not touch the
        // armour plates.
        Assert.Equal((false, true), (IsShown(), plate.Enabled));
        tank.ResetPlayerViewPresentation();
        Assert.False(IsShown());
        exterior.RemoveHideObject(this);
        Assert.True(IsShown());
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void Only_others_vehicles_are_hidden_by_hills()
    {
        VehicleInitSystem own = _field.Spawn("tiger_e", isPlayer: true), bot = _field.Spawn("is3", new Vector3(30, 0, 0));
        Assert.Null(own.Entity!.Get<VehicleDynamicVisibleManageAttachment>());

        VehicleDynamicVisibleManageAttachment target = bot.Entity!.Get<VehicleDynamicVisibleManageAttachment>()!;
        // View points may lie outside the bounding sphere, but by no more than 5 units.
        Assert.All(target.ViewPoints, point => Assert.InRange(Vector3.Distance(point.position, target.CenterTransform!.Position), 0, target.BoundingRadius + 5));
        // The probe point must be over 1.5 units above the vehicle's position, so that a low rise
        // in the ground does not cover it.
        Assert.True(target.ViewPoints[target.ProbeViewPointIndex].position.Y > bot.GetPosition().Y + 1.5f);

        target.ApplyVisibility(false);
        Assert.False(bot.Entity.Get<VehicleExteriorManagementAttachment>()!.isVisible.Get());
        target.RestoreVisible();
        Assert.True(bot.Entity.Get<VehicleExteriorManagementAttachment>()!.isVisible.Get());

        // Units that are hidden when the player switches this setting off appear again.
        target.ApplyVisibility(false);
        BaseGraphicSetting settings = CommonDataManager.Instance.GetBaseGraphic();
        settings.isDynamicOcclusion = EToggleOption.closed;
        settings.ApplyGraphic();
        Assert.True(bot.Entity.Get<VehicleExteriorManagementAttachment>()!.isVisible.Get());
    }

    /// <summary>
    /// Winter names a pattern that does not exist, so the hull must go without camouflage but still
    /// get its dirt of 0.3. The summer and autumn cases also check that the season picks its own
    /// fields: autumn expects the values stored as spring ones.
    /// </summary>
    [Theory]
    [InlineData(MapData.Season.Summer, "Woodland", 0.6f, 0.2f)]
    [InlineData(MapData.Season.Autumn, "Autumn", 0.7f, 0.1f)]
    [InlineData(MapData.Season.Winter, null, 0f, 0.3f)]
    public void A_vehicle_wears_what_its_player_has_chosen_for_the_season(MapData.Season season, string? pattern, float intensity, float dirt)
    {
        VehicleInitSystem tank = _field.Spawn("tiger_e");
        tank.vehicleCamoData = new VehicleCamoData
        {
            springCamo = "Autumn",
            springCamoIntensity = 0.7f,
            springDirtRange = 0.1f,
            summerCamo = "Woodland",
            summerCamoIntensity = 0.6f,
            summerDirtRange = 0.2f,
            winterCamo = "gone with its package",
            winterDirtRange = 0.3f
        };
        tank.AsyncApplyVehicleCamoData(season);
        _field.Game.Run(0.1f);

        Material hull = tank.vehicleComponents.renderers.Find(renderer => renderer.Object.Layer == SceneLayers.VehicleRig && renderer.Object.Name.Contains("Body"))!.Material!;
        Material wheel = tank.referenceManager!.LeftWheels[0].Object.Get<MeshRenderer>()!.Material!;
        Assert.Equal((pattern is not null, true), (hull.HasKeyword("_KEYWORD_ENABLE_CAMO"), hull.HasKeyword("_KEYWORDENABLEDIRT")));
        Assert.Equal(dirt, hull.GetFloat(Dirt));
        Assert.NotNull(hull.GetTexture(ShaderProperty.Id("_DirtTex")));
        // The wheels get neither keyword, although the same call has just painted the hull.
        Assert.Equal((false, false), (wheel.HasKeyword("_KEYWORD_ENABLE_CAMO"), wheel.HasKeyword("_KEYWORDENABLEDIRT")));
        // Without a pattern there is no intensity or colour to compare.
        if (pattern is null)
            return;

        Assert.Equal(intensity, hull.GetFloat(Share));
        Assert.Equal(GameRoot.GlobalCoreConfig.builtInCamouflageConfig.camouflageDataList.Find(camouflage => camouflage.Name == pattern)!.d, hull.GetColor(Ground));
    }

    [Fact]
    public void Wheels_are_painted_or_bare_as_soon_as_the_player_wants_it()
    {
        VehicleInitSystem tank = _field.Spawn("tiger_e");
        tank.vehicleCamoData = new VehicleCamoData { springCamo = "Autumn", springCamoIntensity = 0.7f };
        tank.AsyncApplyVehicleCamoData(MapData.Season.Spring);
        _field.Game.Run(0.1f);
        // Painting comes first and stripping second, so both directions of the switch are covered.
        // The hull must stay painted in both rounds.
        foreach (bool isWanted in (bool[])[true, false])
        {
            CommonDataManager.Instance.GetMiscSetting().isWheelOnCamo = isWanted.ToOption();
            // The change takes effect inside this call: no frame runs between it and the
            // assertion.
            CommonDataManager.SettingCallbacks.OnSettingsClosed.Invoke();
            Assert.Equal((isWanted, true), (IsPainted(tank.referenceManager!.LeftWheels[0].Object.Get<MeshRenderer>()!),
                IsPainted(tank.vehicleComponents.renderers.Find(static renderer => renderer.Object.Layer == SceneLayers.VehicleRig && renderer.Object.Name.Contains("Body"))!)));
        }

        static bool IsPainted(MeshRenderer part) => part.Material!.HasKeyword("_KEYWORD_ENABLE_CAMO");
    }

    [Fact]
    public void Attachments_come_and_go_with_the_model_and_one_that_fails_is_reported()
    {
        VehicleInitSystem tank = _field.Spawn("tiger_e");
        VehicleAttachmentMonoComponent Place(UniversalVehicleAttachment? attachment) =>
            Scene.Create("place", tank.InstanceMesh!.Transform).Add<VehicleAttachmentMonoComponent>(place =>
            {
                place.slot.packageName = "com.test.Flag";
                place.slot.attachment = attachment;
            });

        var flag = new FlagAttachment();
        // Three outcomes are set up: one that works, one that throws while it initializes, and a
        // slot that names a package but holds no attachment. The last two each return null and add
        // one error, hence the count of 2 below.
        VehicleAttachmentMonoComponent good = Place(flag), failing = Place(new FlagAttachment { Fails = true }), unknown = Place(null);
        Assert.Same(flag, good.Initialize(tank));
        Assert.Null(failing.Initialize(tank));
        Assert.Null(unknown.Initialize(tank));
        Assert.Equal(2, _field.Game.Errors.Count);

        // Initialize does not enter the attachment in the vehicle's list as far as this test
        // relies on it, so it is added by hand before the lookup by base type.
        tank.vehicleComponents.attachments.Add(flag);
        Assert.True(tank.vehicleComponents.TryGetAttachment(out UniversalVehicleAttachment? found));
        Assert.Same(flag, found);
        // Destroying the node must dispose the attachment with it, while sceneNode still refers to
        // the destroyed object.
        good.Object.DestroyNow();
        Assert.Equal((good.Object, true), (flag.sceneNode, flag.IsDisposed));
    }

    private sealed class FlagAttachment : UniversalVehicleAttachment
    {
        public bool Fails, IsDisposed;

        public override string GetPackageName() => "com.test.Flag";

        public override void Initialize(VehicleInitSystem owner)
        {
            // The base runs before the throw, so a failing attachment breaks off half initialized
            // rather than untouched.
            base.Initialize(owner);
            if (Fails)
                throw new InvalidOperationException("no pole");
        }

        public override void Dispose()
        {
            IsDisposed = true;
            base.Dispose();
        }
    }
}
