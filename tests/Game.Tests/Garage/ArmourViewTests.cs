/*
 * Drives the garage's armour view in a headless game: rays and clicks go in, and the listed
 * figures, the protection map, the holes in plates and the state of the vehicle are read back.
 * Most tests begin with Inspect, which shows a vehicle and then opens the panel. Loading and map
 * drawing take game time, so the tests run the game until a condition holds. CertainPoints turns
 * the map into rays, and HasHole tells whether a shot along such a ray went through.
 */
using System.Globalization;
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.RPNCore;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Garage;

public sealed class ArmourViewTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so a case starts with its own
    /// game and cannot inherit damage from another.
    /// </summary>
    private readonly HeadlessGame _game = GarageVisit.Begin();

    private ArmorPanel_ViewBinding View => _game.View<ArmorPanel_ViewBinding>();
    private static ArmorMainXmlComponent Main => GarageWork.Part<ArmorMainXmlComponent>();
    private static ArmorInspector Inspector => Scene.Find("ArmorInspector")!.Get<ArmorInspector>()!;

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// The effective figure is the armour divided by the cosine of the angle: 45 / cos 60° = 90,
    /// and 80 / cos 55° ≈ 139.
    /// </summary>
    [Theory]
    [InlineData("t34_85", 0.6f, 1.1f, 45, 60, 90)]
    [InlineData("panther_g", -0.6f, 1.4f, 80, 55, 139)]
    public void A_level_ray_on_the_glacis_lists_the_published_figures(string guid, float aside, float height, int armor, float angle, int effective)
    {
        BaseInitSystem tank = Inspect(guid);
        // Both points have the same height and sideways offset, so the ray runs level along the
        // length of the vehicle.
        ArmorInspectService.TapRay(GarageWork.RayAt(tank, new Vector3(aside, height, 10), new Vector3(aside, height, 0)));

        Control first = View.ArmorListContainer.Children[0];
        Assert.Equal(armor, Figure(first, "list-armor"));
        Assert.InRange(Figure(first, "list-angle"), angle - 1, angle + 1);
        Assert.InRange(Figure(first, "list-effective"), effective * 0.97f, effective * 1.03f);
        Assert.NotEmpty(View.ArmorHitContainer.Children);
    }

    /// <summary>
    /// One unknown word leaves the whole name as it is, as in the last row. "Inter" and the digit
    /// vanish from InterRib0Left, yet "Inter" on its own is returned unchanged.
    /// </summary>
    [Theory]
    [InlineData("MantletNoseFront", "Mantlet nose, front")]
    [InlineData("InterRib0Left", "Rib, left")]
    [InlineData("Engine houseRoof", "Engine house, roof")]
    [InlineData("Inter", "Inter")]
    [InlineData("TurretPart7", "TurretPart7")]
    public void A_plate_is_called_by_the_words_of_its_name_if_all_are_known(string node, string name) =>
        Assert.Equal(name, PieceNames.OfPlate(node));

    [Theory]
    [InlineData("t34_85", 10)]
    [InlineData("t34_85", 1500)]
    [InlineData("sdkfz234_2", 10)]
    [InlineData("sdkfz234_2", 1500)]
    public void What_the_protection_map_calls_certain_is_what_test_shots_do(string shooter, float distance)
    {
        BaseInitSystem tank = Inspect("panther_g");
        // Picking the shooter is asynchronous and finishes only while the game runs, so the task
        // is polled instead of awaited, which would leave the game standing still.
        Task picked = Main.OnVehiclePicked(TestField.Info(shooter));
        _game.RunUntil(() => picked.IsCompleted, atMostSeconds: 10);
        View.DistanceSlider.Value = distance;
        _game.RunUntil(() => Inspector.CurrentMap is not null, atMostSeconds: 10);
        (Ray Ray, bool Pierces)[] points = [.. CertainPoints(Inspector.CurrentMap!, GarageManager.Instance.GetBaseCamera()!).Take(200)];

        View.ModuleReplayToggle.Value = true;
        int agreed = 0;
        foreach ((Ray ray, bool pierces) in points)
        {
            Main.HandleTapRay(ray);
            _game.Run(0.12f);
            agreed += HasHole(ray) == pierces ? 1 : 0;
            // HasHole reads the armour left at a point, so holes and broken modules from this shot
            // would falsify the next one. Plates and modules are repaired and the buffs set back
            // before going on.
            foreach (BaseArmorMono piece in tank.GetHitBoxes().Concat<BaseArmorMono>(VehicleModuleUtil.GetModules(tank)))
                piece.Repair(EModuleRepairType.Point);
            tank.RefreshInitialBuffs();
        }

        // Take may return fewer points than asked for. The count is checked so that a nearly empty
        // map cannot pass; after that, 95 percent agreement is enough.
        Assert.Equal(200, points.Length);
        Assert.InRange(agreed, 190, 200);
    }

    [Theory]
    [InlineData(EDamageMode.HealthBased)]
    [InlineData(EDamageMode.ModuleBased)]
    public void A_tank_shell_gets_into_an_aircraft_wherever_it_hits(EDamageMode rules)
    {
        Inspect("il2");
        _game.Click(rules == EDamageMode.HealthBased ? View.HealthBasedButton : View.ModuleBasedButton);
        Task picked = Main.OnVehiclePicked(TestField.Info("t34_85"));
        _game.RunUntil(() => picked.IsCompleted, atMostSeconds: 10);
        _game.RunUntil(() => Inspector.CurrentMap is not null, atMostSeconds: 10);

        (Ray, bool Pierces)[] points = [.. CertainPoints(Inspector.CurrentMap!, GarageManager.Instance.GetBaseCamera()!).Take(100)];

        Assert.Equal(100, points.Length);
        // Of the points where the map is certain, at least 80 in 100 must be pierced, so a few
        // that stop the shell are tolerated.
        Assert.InRange(points.Count(static point => point.Pierces), 80, 100);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Trials_leave_no_trace_and_the_back_key_brings_the_bar_back()
    {
        // Replays are switched off in the settings. In the armour view they must work all the same, since the player asks for them there.
        CommonDataManager.Instance.GetMiscSetting().isModuleReplay = EToggleOption.closed;
        var tank = (VehicleInitSystem)_game.Show("t34_85");
        _game.Click(_game.View<GaragePanel_ViewBinding>().AmmunitionButton);
        _game.Run(0.1f);
        _game.Press(Key.Escape);
        // The state is recorded after the ammunition panel was opened and closed, so that whatever
        // this visit changes is part of the comparison and is not blamed on the armour view.
        string before = Looks(tank);
        string profile = Earnings();
        int[] shells = [.. AmmunitionUtil.FindConfig(tank.VehicleName)!.slotInfoList[0].bulletArray];
        EDamageMode mode = GameDataManager.DamageMode;
        _game.Open<ArmorPanel_ViewBinding>("inspect_armor", UDocUIEnum.ARMOR_PANEL);
        Assert.False(_game.View<GaragePanel_ViewBinding>().DefaultBar.IsVisible);

        _game.Click(View.ModuleReplayToggle);
        BlowUp(tank);
        Assert.True(GameMainInternalDamageReplayUIComponent.IsReplaying.Get());
        _game.Click(View.RepairButton);
        Assert.Equal(ModuleKnockdownType.none, tank.ModuleManager!.GetKnockdownType());
        // The tank is wrecked a second time after the repair, and ammunition, module choice and
        // damage mode are changed too. The view is thus left in the worst state, and closing it
        // has to undo everything by itself.
        BlowUp(tank);
        View.AmmoCountSlider.Value = 0.5;
        View.ModuleTypeDropdown.Value = 1;
        _game.Click(View.HealthBasedButton);
        Assert.False(Main.IsModuleReplay);

        _game.Press(Key.Escape);
        Assert.False(GameMainInternalDamageReplayUIComponent.IsReplaying.Get());
        // Six seconds give effects that are still running, or start late, time to show themselves
        // before the state is compared.
        _game.Run(6);
        Assert.True(_game.View<GaragePanel_ViewBinding>().DefaultBar.IsVisible);
        Assert.Equal((before, mode), (Looks(tank), GameDataManager.DamageMode));
        Assert.Empty(BattleRewardData.battleRewardQueue);
        Assert.Equal(profile, Earnings());

        // The battle vehicle is built anew from stored data, so this would reveal trial changes
        // that had got into the saved ammunition. A module without a component counts as good.
        VehicleInitSystem driven = _game.Drive("t34_85");
        Assert.Equal(shells, driven.vehicleComponents.mainTankFire!.bulletCountList);
        Assert.All(VehicleModuleUtil.GetModules(driven), static module => Assert.Equal(InternalModuleState.Good, module.Component?.GetModuleState() ?? InternalModuleState.Good));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_test_shot_spares_what_else_is_parked_there()
    {
        Inspect("t34_85");
        VehicleInitSystem parked = CreateVehicleUtility.CreateTankBot(TestField.Info("pt76"), new Vector3(9, 0, 0), Quaternion.Identity, TeamManager.Team.blue, isIdle: true);
        _game.RunUntil(() => parked.IsLoaded, atMostSeconds: 10);
        View.ModuleReplayToggle.Value = true;
        foreach (InternalModule module in parked.ModuleManager!.InternalModules)
        {
            // Each ray starts 4 units beside a module of the parked tank and points straight at
            // it, so a shot that took any vehicle as its target would do damage here.
            ArmorInspectService.TapRay(new Ray(module.GetCenterPosition() + 4 * Vector3.UnitX, -Vector3.UnitX));
            _game.Run(0.1f);
        }

        Assert.All(parked.ModuleManager.InternalModules, static module => Assert.Equal(module.Component!.MaxHitPoint, module.Component.CurrentHitPoint));
    }

    [Fact]
    public void A_tap_beside_the_panel_reaches_the_vehicle_and_the_loss_of_the_vehicle_ends_the_view()
    {
        BaseInitSystem tank = Inspect("t34_85");
        _game.Run(0.1f);
        Camera camera = GarageManager.Instance.GetBaseCamera()!;
        // The vehicle's position is projected onto the screen and clicked as a pointer event, so
        // the click has to get past the panel's own controls. The focus mark must then appear
        // within 5 pixels of it.
        Vector2 tap = camera.WorldToScreen(tank.GetPlayerPosition()).AsVector2();
        _game.Click(tap);
        Assert.True(_game.IsSeen(View.ArmorListPanel));
        Assert.InRange(Vector2.Distance(tap, _game.MiddleOf(View.FocusPoint)), 0, 5);

        tank.ManualDestroy();
        _game.RunUntil(() => !ArmorInspectService.IsActive.Get(), atMostSeconds: 1);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.ARMOR_PANEL));
        Assert.Empty(_game.Errors);
    }

    /// <summary>
    /// Strips the approximation sign, degree sign, unit and spaces from both ends, so "≈90 mm"
    /// gives 90. The invariant culture keeps the decimal point independent of the machine's
    /// language.
    /// </summary>
    private static float Figure(Control row, string label) => float.Parse(row.Text(label).Trim('≈', '°', 'm', ' '), CultureInfo.InvariantCulture);

    private static string Earnings() => $"{AchievementManager.Instance.GetEco()}, {AchievementManager.Instance.GetBattleResult().Count} battles";

    /// <summary>The visible state of a vehicle, and the state of its modules, ammunition and buffs.</summary>
    private static string Looks(VehicleInitSystem tank)
    {
        // The parts are joined in a fixed order into one string, so that two states can be
        // compared with a single equality. Materials are only counted and buffs named by type, so
        // an exchanged material of equal number would go unnoticed.
        List<MeshRenderer> renderers = tank.Object.Collect<MeshRenderer>();
        return string.Join(' ',
        [
            .. renderers.Select(static renderer => $"{renderer.Enabled}/{renderer.Materials.Count}"),
            .. tank.ModuleManager!.InternalModules.Select(static module => $"{module.Component!.CurrentHitPoint}/{module.Component.CurAmmoCount}"),
            .. tank.vehicleComponents.tankfireList.SelectMany(static gun => gun.bulletCountList).Select(static count => $"{count}"),
            .. tank.VehicleBuffContainer!.GetAllBuffs().Select(static buff => buff.GetType().Name)
        ]);
    }

    /// <summary>Rays through texels at which the probability of penetration is 0 or 1, in random order.</summary>
    private static IEnumerable<(Ray, bool)> CertainPoints(ProtectionMapSampler map, Camera camera)
    {
        Texture picture = map.MapTexture!;
        // The fixed seed gives the same order in each run. Shuffling spreads the points that
        // callers take over the picture, where the plain order would take them from the first
        // rows.
        var lot = new Rand(5);
        foreach (int i in Enumerable.Range(0, picture.Width * picture.Height).Where(i => picture.Levels[0][i] is 0 or 255).OrderBy(_ => lot.Next()))
        {
            // The index becomes column and row, and the half moves the point to the middle of the
            // texel. In a picture 4 wide and 2 high, index 5 is column 1, row 1, at (0.375, 0.75).
            var inMap = new Vector2((i % picture.Width + 0.5f) / picture.Width, (i / picture.Width + 0.5f) / picture.Height);
            // X and Y of the rectangle are its corner, Z and W its size; PixelSize scales the
            // result to the camera's picture. Rays that meet no armour within 50 units are
            // skipped.
            Ray ray = camera.ScreenRay((map.MapRect.AsVector2() + inMap * new Vector2(map.MapRect.Z, map.MapRect.W)) * camera.PixelSize);
            if (Physics.Raycast(ray.Origin, ray.Direction, out _, 50, RayUtil.ArmourMask))
                yield return (ray, picture.Levels[0][i] == 255);
        }
    }

    /// <summary>Whether the first real plate along the ray has been shot through there. Skirts and tracks do not count.</summary>
    private static bool HasHole(Ray ray)
    {
        // A shell is wider than a ray: it touches a slanted plate with its side, a little before the ray gets there.
        const float radius = 0.04f;
        var hits = new RayHit[32];
        // The shift finds where a ball of this radius touches the plane of the plate. Head-on it
        // is zero; at 60° from the normal it is 0.04 × tan 60° ≈ 0.07. RaycastAll returns the
        // number of hits, and only that part of the buffer is read, sorted by distance. Without a
        // simple plate the default tuple fails the pattern and the answer is false.
        return hits.Take(Physics.RaycastAll(ray.Origin, ray.Direction, hits, 50, RayUtil.ArmourMask)).OrderBy(static hit => hit.Distance)
            .Select(hit => (Piece: BaseArmorMono.GetFromCollider(hit.ColliderId), Point: hit.Point - radius * (hit.Normal - ray.Direction / Vector3.Dot(ray.Direction, hit.Normal))))
            .FirstOrDefault(static one => one.Piece is HitBox { hitBoxType: HitBox.EHitBoxType.Simple }) is ({ } plate, var point) && plate.GetArmorFromPosition(null, point) == 0;
    }

    private BaseInitSystem Inspect(string guid)
    {
        BaseInitSystem unit = _game.Show(guid);
        _game.Open<ArmorPanel_ViewBinding>("inspect_armor", UDocUIEnum.ARMOR_PANEL);
        return unit;
    }

    private void BlowUp(VehicleInitSystem tank)
    {
        // Aims at the ammunition module with the most shells, from 8 units to the side. The
        // vehicle must have at least one such module. One hit need not suffice, so up to ten shots
        // follow, each with 0.3 seconds to take effect, until the tank is knocked out; the final
        // check fails if it is not.
        Vector3 rack = tank.ModuleManager!.InternalModules.Where(static module => module._isAmmoShell).MaxBy(static module => module.Component!.CurAmmoCount)!.GetCenterPosition();
        for (int shot = 0; shot < 10 && tank.ModuleManager.GetKnockdownType() == ModuleKnockdownType.none; shot++)
        {
            ArmorInspectService.TapRay(new Ray(rack + Vector3.UnitX * 8, -Vector3.UnitX));
            _game.Run(0.3f);
        }

        Assert.NotEqual(ModuleKnockdownType.none, tank.ModuleManager.GetKnockdownType());
    }
}
