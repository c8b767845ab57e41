/*
 * Dresses vehicles through the garage's own panels and checks the result on materials, projectors,
 * saved data and vehicles in battle. Small helpers open a panel, type a colour or place decals,
 * and the tests read the state behind the panels. Leaving the decal editor brings the garage back
 * and takes game time, so PutDecals waits for the panel and the vehicle before it returns.
 * Positions on a vehicle are given relative to it, and part 1 is the turret.
 */
using System.Numerics;
using Avalonia.Controls;
using Microsoft.AspNetCore.Http;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.RPNCore;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Services;
using Vantrel.Tests.UI.Framework;
using Xunit;
using Season = Vantrel.Core.MapData.Season;

namespace Vantrel.Tests.Garage;

/// <summary>Paint, decals, gun marks and sights, chosen with a player's clicks.</summary>
public sealed class DressingTests : IDisposable
{
    /// <summary>Number of projectors: three decals, and a mark on each side of the barrel.</summary>
    private const int Projectors = 5;

    /// <summary>
    /// Mix types into the picker for the black channel of the pattern, and Ground is the material
    /// tint in which that colour arrives.
    /// </summary>
    private static readonly ShaderProperty Ground = ShaderProperty.Id("_CamoBlackTint"), PaintMask = ShaderProperty.Id("_PaintMask");
    /// <summary>
    /// Each season has a different pattern and a pure colour of its own, so the tint found on a
    /// vehicle tells which season's choice it wears. Autumn has no entry.
    /// </summary>
    private static readonly (Season Season, string Pattern, string Color)[] Wardrobe =
        [(Season.Spring, "Splinter", "FF0000"), (Season.Summer, "Pebble", "00FF00"), (Season.Winter, "Birch", "0000FF")];

    /// <summary>
    /// Field initialisers run from top to bottom, so this exists before the game starts. It also
    /// outlives a game that a test disposes and starts again, which lets saved choices be found
    /// after the restart.
    /// </summary>
    private readonly OwnHome _home = new();
    private HeadlessGame _game = GarageVisit.Begin();

    private bool IsBarShown => _game.View<GaragePanel_ViewBinding>().DefaultBar.IsVisible;

    public void Dispose()
    {
        // The reverse of the order of creation: the game ends first, while its home is still
        // there.
        _game.Dispose();
        _home.Dispose();
    }

    [Fact]
    public void What_was_chosen_is_worn_after_a_restart_in_the_garage_and_in_battle_and_by_no_bot()
    {
        _game.Show("panther_g");
        CamouflagePanel_ViewBinding paint = OpenPaint();
        // Zip pairs by position, so the tabs must be listed in the same order as the seasons in
        // Wardrobe.
        foreach (((_, string pattern, string color), Button tab) in Wardrobe.Zip([paint.SpringButton, paint.SummerButton, paint.WinterButton]))
        {
            _game.ScrollAndClick(tab);
            _game.ScrollAndClick(paint.CamoGrid.Tagged(pattern));
            Mix(paint, color);
            _game.Click(paint.root.Part<Button>("color-picker-confirm-btn"));
        }

        _game.Click(paint.CloseButton);

        // A gun mark that a developer tries on is not saved. The next one is set as if the player had earned it.
        VehicleGunMarkData mark = AchievementManager.Instance.GetOrCreateVehicleGunMarkData(GarageWork.Vehicle.VehicleInfo!.GetLoadGUID());
        GameDataManager.isEditor = true;
        _game.Click(OpenMarks().MarkRow.Children[2]);
        GameDataManager.isEditor = false;
        _game.Press(Key.Escape);
        Assert.Equal("", mark.gunMarkDataGuid);
        (mark.gunMarkDataGuid, mark.variantIndex) = (GunMarkManager.Instance.GetAllGunMarks()[0].guid, 2);
        UserSightData sight = UserSightDataManager.Instance.UserSightDataList[^1];
        _game.Click(OpenSights().Tagged(sight.GetGuid()));
        _game.Press(Key.Escape);
        var dressed = (VehicleInitSystem)GarageWork.Vehicle;
        Transform muzzle = dressed.vehicleComponents.mainTankFire!.GetFFPoint()!;
        // Takes the point one unit behind the muzzle and turns it by the inverse of the vehicle's
        // rotation, since PutDecals expects positions relative to the vehicle. The barrel is part
        // 3 there.
        Vector3 barrel = Vector3.Transform(muzzle.Position - muzzle.Forward - dressed.GetPosition(), Quaternion.Conjugate(dressed.GetRotation()));
        PutDecals((new Vector3(0, 1.45f, 1.4f), 0), (new Vector3(0, 2.3f, -0.2f), 1), (barrel, 3));
        Assert.Empty(_game.Errors);

        // A restart: the objects of the first game are gone, so what the new one shows must come
        // from saved data.
        _game.Dispose();
        _game = GarageVisit.Begin();
        var shown = (VehicleInitSystem)_game.Show("panther_g");
        Assert.Equal((true, Projectors), (shown.Paint().HasKeyword("_KEYWORD_ENABLE_CAMO"), shown.Object.Collect<DecalProjector>().Count));

        CommonDataManager.Instance.GetBaseGraphic().isBotCamouflage = EToggleOption.closed;
        VehicleInitSystem own = _game.Drive("panther_g");
        // The bot drives the same model as the player, so paint stored under the vehicle's name
        // would show on it if the setting that switches bot camouflage off were ignored.
        VehicleInitSystem bot = CreateVehicleUtility.CreateTankBot(own.VehicleInfo!, own.GetPosition() + new Vector3(15, 1, 0), Quaternion.Identity, TeamManager.Team.red, isIdle: true);
        _game.RunUntil(() => bot.IsLoaded, atMostSeconds: 10);
        _game.Run(1);

        // A map in autumn is expected to show the spring choice, because there is no separate one
        // for autumn.
        Season season = MapDataManager.Instance.currentMap!.GetMapSeason() is var now && now == Season.Autumn ? Season.Spring : now;
        Assert.Equal(ColorPickerElement.ParseHex(Wardrobe.Single(one => one.Season == season).Color), own.Paint().GetColor(Ground));
        Assert.Equal(sight.GetGuid(), UserSightDataManager.Instance.ResolveEffectiveSight(own.VehicleName, null).GetGuid());
        Assert.Equal(Projectors, own.Object.Collect<DecalProjector>().Count);
        // The decals must hang on the transforms of parts 0, 1 and 3, in the order in which they
        // were placed, and not merely be present.
        Assert.Equal(
            [own.GetDecalAttachSlots()[0], own.GetDecalAttachSlots()[1], own.GetDecalAttachSlots()[3]],
            own.Entity!.Get<VehicleDecalComponent>()!.DecalBindings.Select(static decal => decal.instanceTransform.Parent));
        Assert.Equal((false, 0), (bot.Paint().HasKeyword("_KEYWORD_ENABLE_CAMO"), bot.Object.Collect<DecalProjector>().Count));

        Transform ring = own.GetDecalAttachSlots()[1].Parent!, onTurret = own.Entity.Get<VehicleDecalComponent>()!.DecalBindings[1].instanceTransform;
        Vector3 facing = onTurret.Up;
        ring.LocalRotation *= Turn.About(Vector3.UnitY, 180);
        // The decal was placed from the side, so its up direction points mostly sideways. Half a
        // turn of the turret reverses the horizontal share: with a tilt of 30° above the level,
        // the angle between old and new is 120°. A decal that did not follow would give 0.
        Assert.InRange(Turn.Between(facing, onTurret.Up), 90, 180);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_decal_lies_on_the_part_that_it_hangs_on()
    {
        _game.Show("panther_g");
        PutDecals((new Vector3(0, 2.3f, -0.2f), 1));
        var view = _game.Open<DecalPanel_ViewBinding>("decal", UDocUIEnum.DECAL_PANEL);
        Assert.True(GameModeManager.Instance.TryGetGameMode(out DecalGameMode? editor));
        Assert.Equal(1, editor.decalSlotIndex.Get());

        // Adding the same decal once more does not move the existing one.
        _game.Click(view.SlotList.Children[0]);
        // Another part is selected on purpose, so that a decal placed again by mistake would
        // change its index from 1 to 0.
        editor.decalAttachSlotIndex.Set(0);
        _game.Click(view.DecalList.Part<Panel>("group-body").Children[0]);
        _game.Run(0.2f);
        Assert.Equal(1, editor.decalPlacementData.slots[0].attachedIndex);

        // The decal starts on part 1 and the list ends with it, so each click is a real change of
        // part, including the way back.
        foreach (int part in (int[])[0, 2, 3, 1])
        {
            _game.ScrollAndClick(view.HierarchyList.Children[part]);
            Assert.True(editor.TryGetInstanceObject(0, out SceneObject? placed));
            Transform decal = placed.Transform;
            // The ray starts just above the decal and goes back along its own down direction. It
            // must hit armour within 0.01 of the decal, and that armour must belong to the chosen
            // part, so a decal floating in the air or sunk into another part fails.
            Assert.True(DecalGameMode.TryHitArmour(new Ray(decal.Position + 0.02f * decal.Up, -decal.Up), out RayHit hit));
            Assert.InRange(Vector3.Distance(decal.Position, hit.Point), 0, 0.01f);
            Assert.Equal(part, editor.FindSlotIndexFromTransform(hit.Collider!.Transform));
            Assert.False(BaseArmorMono.GetFromCollider(hit.ColliderId) is HitBox { hitBoxType: HitBox.EHitBoxType.TrackWheel });
        }

        // The next decal is placed correctly too, even if the player has switched to another slot by the time that it has loaded.
        _game.Click(view.SlotList.Children[1]);
        // Simulates the quick player: as soon as the placement changes, slot 2 becomes the
        // selected one. The decal must still end up in slot 1, for which it was ordered, while the
        // selection stays at 2.
        editor.OnPlacementChanged.AddListener(() => editor.decalSlotIndex.Set(2));
        _game.Click(view.DecalList.Part<Panel>("group-body").Children[1]);
        SceneObject? next = null;
        // An instance exists before it has its place, so the wait also asks for a local position
        // other than zero.
        _game.RunUntil(() => editor.TryGetInstanceObject(1, out next) && next.Transform.LocalPosition != Vector3.Zero, atMostSeconds: 5);
        Assert.Equal(2, editor.decalSlotIndex.Get());
        Assert.Equal(1, editor.decalPlacementData.slots[1].attachedIndex);
        Assert.True(DecalGameMode.TryHitArmour(new Ray(next!.Transform.Position + 0.02f * next.Transform.Up, -next.Transform.Up), out RayHit under));
        Assert.Equal(1, editor.FindSlotIndexFromTransform(under.Collider!.Transform));
    }

    [Fact]
    public void An_aircraft_takes_a_pattern_and_a_decal_and_keeps_them()
    {
        _game.Show("il2");
        _game.ScrollAndClick(OpenPaint().CamoGrid.Tagged("Splinter"));
        _game.Press(Key.Escape);
        var view = _game.Open<DecalPanel_ViewBinding>("decal", UDocUIEnum.DECAL_PANEL);
        Assert.True(GameModeManager.Instance.TryGetGameMode(out DecalGameMode? editor));
        _game.Click(view.DecalList.Part<Panel>("group-body").Children[0]);
        _game.RunUntil(() => editor.TryGetInstanceObject(0, out SceneObject? placed) && placed.Transform.LocalPosition != Vector3.Zero, atMostSeconds: 5);
        _game.ScrollAndClick(view.ScaleButton);
        // Scaling a decal leaves just the two axes of its surface to the handles. The mask belongs
        // to a shared manager, so leaving the editor has to reset it, as checked below.
        Assert.Equal(TransformGizmoManager.RuntimeHandleAxis.XZ, TransformGizmoManager.Instance.AxisMask);
        _game.Press(Key.Escape);
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);

        // For other editors, all handles are available again.
        Assert.Equal(TransformGizmoManager.RuntimeHandleAxis.All, TransformGizmoManager.Instance.AxisMask);

        var aircraft = (FlightInitSystem)_game.Show("il2");
        MeshRenderer[] painted = [.. aircraft.flightComponents.meshRenders.Where(static renderer => renderer.Material?.HasKeyword("_KEYWORD_ENABLE_CAMO") == true)];
        Assert.NotEmpty(painted);
        // Exactly one projector must exist, and at least one painted renderer must be among its
        // receivers; otherwise the decal would be there without being seen on the painted skin.
        Assert.NotEmpty(Assert.Single(aircraft.Object.Collect<DecalProjector>()).Receivers.Intersect(painted));
        Assert.NotEmpty(aircraft.GetSkinSlots());
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_thing_is_put_onto_the_turret_and_moved_by_its_handles()
    {
        _game.Show("panther_g");
        DIYItemData brick = DIYDataManager.Instance.datas.OfType<DIYItemData>().Single(static part => part.Name == "item-brick");
        var view = _game.Open<DecalPanel_ViewBinding>("decal", UDocUIEnum.DECAL_PANEL);
        Assert.True(GameModeManager.Instance.TryGetGameMode(out DecalGameMode? editor));
        // The item is offered further down the group, so the rest of the list is opened before it
        // is looked up.
        _game.ScrollAndClick(view.DecalList.Part<Button>("group-more"));
        _game.ScrollAndClick(view.DecalList.Part<Panel>("group-body").Tagged(brick.itemGUID));
        SceneObject? thing = null;
        _game.RunUntil(() => editor.TryGetInstanceObject(0, out thing) && thing.Transform.LocalPosition != Vector3.Zero, atMostSeconds: 5);
        Assert.Equal(brick.GetDisplayName(), view.SlotNameLabel.Text);
        // The ray comes down from the upper left onto the turret roof, from height 5 to 2.6, so
        // the item should attach to part 1.
        GarageWork.Part<DecalInteractXmlComponent>().PlaceAlong(GarageWork.RayAt(editor.Vehicle, new Vector3(-3, 5, -0.5f), new Vector3(0, 2.6f, -0.5f)));
        Assert.Equal(1, editor.decalPlacementData.slots[0].attachedIndex);

        TransformGizmoManager gizmo = TransformGizmoManager.Instance;
        Assert.Equal(EGizmoType.None, gizmo.Mode);
        _game.ScrollAndClick(view.PositionButton);
        Vector3 before = thing!.Transform.Position;
        Camera eye = GarageManager.Instance.GetBaseCamera()!;
        Vector2 at = eye.WorldToScreen(before).AsVector2();
        Quaternion facing = eye.Transform.Rotation;
        _game.Drag(at, at + new Vector2(30, 10));
        // The item has to follow the pointer to within 5 pixels, while the camera keeps its
        // rotation. Otherwise the same drag would have turned the view as well. The stored
        // position must change together with the visible one.
        Assert.InRange(Vector2.Distance(at + new Vector2(30, 10), eye.WorldToScreen(thing.Transform.Position).AsVector2()), 0, 5);
        Assert.Equal(facing, eye.Transform.Rotation);
        Assert.Equal(thing.Transform.LocalPosition.X, editor.decalPlacementData.slots[0].localPosition.x);

        // The drag is limited to the range of the sliders.
        _game.Drag(at + new Vector2(30, 10), at + new Vector2(900, 10));
        // The distance is measured from the place before the first drag. With a limit of 0.5 on
        // each axis the farthest reachable point is √(3 × 0.25) ≈ 0.87 away; 0.01 is left for
        // rounding. The lower bound shows that the limit was really reached.
        Assert.InRange(Vector3.Distance(before, thing.Transform.Position), 0.5f, MathF.Sqrt(3) / 2 + 0.01f);
        _game.ScrollAndClick(view.GizmoToggle);
        Assert.False(gizmo.IsShown);

        _game.Press(Key.Escape);
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        Assert.Null(gizmo.Target);
        GarageVisit.WaitForVehicle(_game);
        // Back in the garage the vehicle must carry exactly one binding, which is an object and
        // has its instance. Loading may take a few seconds more after the vehicle itself is ready.
        _game.RunUntil(static () => GarageWork.Vehicle.Entity!.Get<VehicleDecalComponent>()!.DecalBindings is [{ decalRuntimeType: EDecalRuntimeType.Object, instanceObject: not null }], atMostSeconds: 5);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void The_back_key_closes_one_thing_at_a_time_and_a_colour_that_was_given_up_is_gone()
    {
        BaseInitSystem tank = GarageWork.Vehicle;
        CamouflagePanel_ViewBinding paint = OpenPaint();
        _game.ScrollAndClick(paint.CamoGrid.Tagged("Splinter"));
        Color before = tank.Paint().GetColor(Ground);
        Mix(paint, "F0F");
        // The short form F0F stands for FF00FF. The colour shows on the tank while it is being
        // typed, before it is confirmed, so giving it up has something to undo.
        Assert.Equal(new Color(1, 0, 1), tank.Paint().GetColor(Ground));
        _game.Press(Key.Escape);
        // The first press closes just the colour picker and restores the tint. The bar is still
        // hidden because the paint panel stays open until the second press.
        Assert.Equal((before, false), (tank.Paint().GetColor(Ground), IsBarShown));
        _game.Press(Key.Escape);
        Assert.True(IsBarShown);

        OpenMarks();
        Assert.False(IsBarShown);
        _game.Press(Key.Escape);
        Panel sights = OpenSights();
        _game.Press(Key.Escape);
        // The sight list belongs to the garage panel and has no panel state of its own, so its
        // closing is seen from the list no longer having a host.
        Assert.Equal((true, null), (IsBarShown, UiHost.Of(sights)));
        Assert.False(BattleSteps.IsShown(UDocUIEnum.GAME_DIALOG));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_mask_can_be_taken_off_and_other_vehicles_get_paint_of_their_own()
    {
        BaseInitSystem tank = GarageWork.Vehicle;
        CamouflagePanel_ViewBinding paint = OpenPaint();
        _game.ScrollAndClick(paint.CamoGrid.Tagged("Splinter"));
        // The vehicle's own mask texture is kept as a reference: clearing must bring back this
        // very object, not just some other mask.
        Texture? own = tank.Paint().GetTexture(PaintMask);
        _game.ScrollAndClick(paint.MaskList.Children[0]);
        Assert.NotSame(own, tank.Paint().GetTexture(PaintMask));
        _game.ScrollAndClick(paint.ClearMaskButton);
        Assert.Same(own, tank.Paint().GetTexture(PaintMask));

        Mix(paint, "F00");
        _game.Click(paint.root.Part<Button>("color-picker-confirm-btn"));
        _game.ScrollAndClick(paint.SyncButton);
        _game.Click(_game.View<BattleConfig_ViewBinding>().VehiclePickerSelectAllButton);
        _game.Click(_game.View<BattleConfig_ViewBinding>().VehiclePickerBackButton);
        // Red was confirmed and copied to the other vehicles before blue is typed. Blue may
        // therefore reach this vehicle alone, and the other one must keep red; typing it before
        // the copying would prove nothing.
        Mix(paint, "00F");

        CamouflageData pattern = GameRoot.GlobalCoreConfig.builtInCamouflageConfig.camouflageDataList.Find(static one => one.Name == "Splinter")!;
        string other = TestField.Info("is3").GetVehicleName();
        Assert.Equal("Splinter", AchievementManager.Instance.GetVehicleCamoData(other).springCamo);
        Assert.Equal(new Color(1, 0, 0), pattern.GetCamoMaskColor(other, eCamoChannel.D, Season.Spring, null));
        Assert.Equal(new Color(0, 0, 1), pattern.GetCamoMaskColor(tank.VehicleName, eCamoChannel.D, Season.Spring, null));
    }

    [Fact]
    public void A_gun_mark_stays_on_the_barrel_also_where_too_few_kills_were_counted()
    {
        GameLog.Enabled = false;
        string reply = "";
        // Requests for account information get a fixed answer, the rest get whatever reply holds
        // at that moment. The lambda captures the variable, so the loop can change the answer
        // between visits.
        using var server = new ScriptedServer(request => request.Response.WriteAsync(
            request.Request.Path.Value!.Contains("Info") ? """{"state":true,"content":{"id":"me"}}""" : reply));
        using var address = server.ForTheGame();
        AccountManager.Instance.IsAuthenticated.Set(true);
        VehicleGunMarkData mark = AchievementManager.Instance.GetOrCreateVehicleGunMarkData(GarageWork.Vehicle.VehicleInfo!.GetLoadGUID());
        (string Reply, int Locked)[] visits = [("", 3), ("""{"state":true}""", 3), (Kills(150), 1), (Kills(149), 2)];
        (mark.gunMarkDataGuid, mark.variantIndex) = (GunMarkManager.Instance.GetAllGunMarks()[0].guid, 1);
        // An empty reply and one without content lock all three marks. With 150 kills one stays
        // locked, with 149 two, so the limit of one mark lies exactly at 150.
        foreach ((string text, int locked) in visits)
        {
            reply = text;
            GunMarkPanel_ViewBinding view = OpenMarks();
            _game.RunUntil(() => !view.LoadingSpinner.IsVisible, atMostSeconds: 600);
            _game.Click(view.MarkRow.Children[2]);
            Assert.Equal(locked, view.MarkRow.Children.Count(static item => item.Classes.Contains("gm-mark-item-locked")));
            // The third mark was clicked just before, yet the mark set at the start, variant 1,
            // must remain in all four visits. Neither a failed request nor too low a count may
            // remove it.
            Assert.True(mark is { gunMarkDataGuid.Length: > 0, variantIndex: 1 });
            _game.Click(view.CloseButton);
        }

        // With three dollar signs, three braces insert the value and fewer are plain text, so
        // Kills(150) ends in {"kills":150}}.
        static string Kills(int kills) => $$$"""{"state":true,"content":{"kills":{{{kills}}}}}""";
    }

    private CamouflagePanel_ViewBinding OpenPaint() => _game.Open<CamouflagePanel_ViewBinding>("camouflage", UDocUIEnum.CAMOUFLAGE_PANEL);

    private GunMarkPanel_ViewBinding OpenMarks() => _game.Open<GunMarkPanel_ViewBinding>("gun_mark", UDocUIEnum.GUN_MARK_PANEL);

    /// <summary>
    /// The picker is part of the garage panel, so the panel awaited here is the garage itself, and
    /// the list is then found by name.
    /// </summary>
    private Panel OpenSights() => _game.Open<GaragePanel_ViewBinding>("sight", UDocUIEnum.GARAGE_PANEL).root.Part<Panel>("sight-picker-list");

    /// <summary>Types a ground colour, and leaves the picker open.</summary>
    private void Mix(CamouflagePanel_ViewBinding paint, string hex)
    {
        _game.ScrollAndClick(paint.PatternBlackButton);
        // The value is set as a whole, and a tenth of a second lets the preview reach the
        // material. Callers confirm or give up the colour themselves.
        paint.root.Part<TextField>("color-picker-hex-field").Value = hex;
        _game.Run(0.1f);
    }

    /// <summary>Places decals from the left side of the vehicle. Each has to find its part by itself.</summary>
    private void PutDecals(params (Vector3 At, int Part)[] places)
    {
        var view = _game.Open<DecalPanel_ViewBinding>("decal", UDocUIEnum.DECAL_PANEL);
        Assert.True(GameModeManager.Instance.TryGetGameMode(out DecalGameMode? editor));
        // The position in the argument list serves both as slot and as number of the decal in the
        // group, so places must not outnumber either list.
        foreach ((int slot, (Vector3 at, int part)) in places.Index())
        {
            _game.Click(view.SlotList.Children[slot]);
            _game.Click(view.DecalList.Part<Panel>("group-body").Children[slot]);
            _game.RunUntil(() => editor.TryGetInstanceObject(slot, out _), atMostSeconds: 5);
            // Only X is replaced, so the ray runs level from 8 units to the left towards the given
            // point and stops at the first armour on that side.
            Ray ray = GarageWork.RayAt(editor.Vehicle, at with { X = -8 }, at);
            GarageWork.Part<DecalInteractXmlComponent>().PlaceAlong(ray);

            // The single & makes both calls run, so that hit is assigned for the lines below even
            // from the compiler's view; && could skip the second call.
            Assert.True(editor.TryGetInstanceObject(slot, out SceneObject? placed) & DecalGameMode.TryHitArmour(ray, out RayHit hit));
            // The expected part is compared here and not passed to the editor, which has to work
            // it out from the plate that was hit.
            Assert.Equal(part, editor.decalPlacementData.slots[slot].attachedIndex);
            Assert.InRange(Vector3.Distance(hit.Point, placed!.Transform.Position), 0, 0.01f);
        }

        _game.Press(Key.Escape);
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
        GarageVisit.WaitForVehicle(_game);
        Assert.True(IsBarShown);
    }
}
