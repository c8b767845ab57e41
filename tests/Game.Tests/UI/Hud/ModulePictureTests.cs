/*
 * Checks the picture of a tank's modules and the crew counters beside it, as modules break, are
 * mended or get a substitute. The constructor spawns the player's tank and waits for its screens
 * and for the end of god mode, so each test can break modules at once. Most tests read views and
 * colours from the headless game. Paint instead renders off screen with a real graphics device,
 * and PlacesOf turns the pixels into positions around the middle.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Engine.Gl;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The display of damaged modules.</summary>
public sealed class ModulePictureTests : IDisposable
{
    /// <summary>
    /// Width and height of the picture in pixels. Paint and PlacesOf must use the same value, or
    /// positions would be computed from wrong rows.
    /// </summary>
    private const int Size = 256;

    private readonly HudField _field = new();
    private readonly VehicleInitSystem _tank;

    public ModulePictureTests()
    {
        _tank = _field.SpawnPlayer();
        Game.RunUntil(() => Game.IsOpen<VehicleBaseUICtrl>() && Game.IsOpen<TankUICtrl>(), atMostSeconds: 5);
        Game.RunUntil(() => !GodModeUtil.IsGodMode(_tank), atMostSeconds: 11);
    }

    private HeadlessGame Game => _field.Game;
    private VehicleBaseUIPanel_UIViewResource View => Game.Screen<VehicleBaseUICtrl>().GetView()!;
    private BaseModuleDisplayManager Display => BaseModuleDisplayManager.GetFor(_tank)!;
    private Transform Turret => _tank.referenceManager!.TurretSceneNode!.Transform;
    private List<InternalModule> Modules => _tank.referenceManager!.InternalModules;
    /// <summary>
    /// The smallest world X is the left side only while the hull looks north. That holds here
    /// because the tank spawns that way and LookTo turns just the turret.
    /// </summary>
    private InternalModule LeftTrack => Modules.Where(static module => module.moduleType == EInternalModuleType.WheelOrTrack).MinBy(static track => track.GetCenterPosition().X)!;

    public void Dispose() => _field.EndWithoutErrors(Game);

    /// <summary>
    /// The gun always points up in the picture: when it is turned to the right, the hull points left and its left side lies below.
    /// </summary>
    [Theory]
    [InlineData(0, -1, 0)]
    [InlineData(90, 0, -1)]
    public void The_gun_points_up_and_a_broken_track_is_red_on_its_own_side(float turretAngle, int right, int up)
    {
        LookTo(turretAngle);
        Break(LeftTrack);
        PixelBlock picture = Paint();

        // Channels are in the order red, green, blue, alpha, and alpha may have any value.
        Vector2[] red = PlacesOf(picture, static pixel => pixel is [> 200, < 40, < 40, _]);
        Assert.True(red.Length > 200, $"{red.Length} red pixels");
        Vector2 middle = red.Aggregate(Vector2.Add) / red.Length;
        // The dot product of two unit vectors exceeds 0.7 when they are less than about 45 degrees
        // apart. A middle at (-60, 20) gives 0.95 against (-1, 0) and passes.
        Assert.True(Vector2.Dot(Vector2.Normalize(middle), new Vector2(right, up)) > 0.7f, $"red lies at {middle}");

        // Only the barrel reaches this far from the middle.
        Vector2[] ahead = [.. PlacesOf(picture, static pixel => pixel[3] > 128).Where(static place => place.Y > Size * 0.38f)];
        // Assert.All accepts an empty array, so a picture without a barrel has to fail here. The
        // places lie more than 256 * 0.38 = 97 pixels above the middle.
        Assert.NotEmpty(ahead);
        Assert.All(ahead, static place => Assert.InRange(place.X, -10, 10));
    }

    [Fact]
    public void The_picture_is_painted_only_when_it_would_differ()
    {
        using var texture = new RenderTexture(Size, Size, depth: null);
        using var painter = new TopModuleRTPainter(texture, cameraHeight: 15, orthoSize: 5);
        // Reads the turret's position and rotation anew on every call, so movements between calls
        // reach the painter.
        bool Paints(float dt) => painter.Tick(dt, Display, Turret.Position, Turret.Rotation);

        // Until an interval is set, nothing is painted, however much time passes.
        Assert.False(Paints(1));
        painter.SetInterval(0.5f);
        // The first painting does not wait for the interval.
        Assert.True(Paints(0));
        Assert.False(Paints(1));

        Break(LeftTrack);
        // 0.3 s is short of the interval of 0.5 s, and 0.6 s is past it. The idle second before is
        // not saved up, or this call would already paint.
        Assert.False(Paints(0.3f));
        Assert.True(Paints(0.3f));

        // The picture follows the tank.
        _tank.Anchor.Position += new Vector3(30, 0, 0);
        Assert.False(Paints(1));
        // Moving the whole tank changes nothing in the picture, but turning the turret changes the
        // angle between gun and hull.
        LookTo(20);
        Assert.True(Paints(1));
    }

    [Fact]
    public void A_broken_track_is_told_and_shown_through_the_armour_until_the_crew_has_mended_it()
    {
        var feed = new List<string>();
        EventDispatcherDelegate<GameModeInformationEvent> note = line => feed.Add(line.Information);
        VtrEventManager.AddListener(note);
        MeshRenderer shape = Display.DrawEntries.Single(entry => entry.module == LeftTrack).filter;
        // An intact module has a shape that is inactive, so the later check proves that the damage
        // turned it on.
        Assert.False(shape.Object.ActiveInTree);

        Break(LeftTrack);
        Game.Press(Key.I);
        Game.Run(9);
        VtrEventManager.RemoveListener(note);
        // Exactly one line may arrive, and it announces 10 seconds. After 9 seconds the track
        // still has the colour of a destroyed module, and after 11 that of a half mended one.
        Assert.StartsWith($"{LeftTrack.GetModuleName()}: 10", Assert.Single(feed), StringComparison.Ordinal);
        Assert.True(shape.Object.ActiveInTree && shape.Material is not null);
        Assert.InRange(Vector3.Distance(shape.Bounds.Center, LeftTrack.GetCenterPosition()), 0, 0.05f);
        Assert.Equal(InternalModule.GetModuleStateColor(InternalModuleState.Destroyed), ColorOf(shape));

        Game.Run(2);
        Assert.Equal(InternalModule.GetModuleStateColor(InternalModuleState.Middle), ColorOf(shape));
    }

    [Fact]
    public void The_counter_of_a_dead_loader_is_red_until_a_man_is_sent_to_his_post()
    {
        Assert.Equal(("1", "1", "1"), (View.driver.Text, View.gunner.Text, View.reloader.Text));
        Break(Modules.First(static man => man.IsReloaderRole));
        Assert.Equal(("0", HudColors.Bad), (View.reloader.Text, View.reloader.Foreground));

        // An impatient player must not send a second crewman.
        Game.Press(Key.F2);
        Game.Press(Key.Digit1);
        Game.Press(Key.Digit1);
        Game.Run(4);
        // A substitute counts for half a man, and any man at the post ends the red.
        Assert.Equal(("0.5", HudColors.Plain), (View.reloader.Text, View.reloader.Foreground));
        // ColorOf gives transparent black for shapes without a colour of their own, so these are
        // not counted.
        Assert.Equal(2, Display.DrawEntries.Count(entry => !entry.isHitBox && ColorOf(entry.filter) == new Color(0, 1, 1)));

        // From now on the numbers select shells again, and no crewman is sent back.
        Game.Press(Key.Digit1);
        // Four seconds were enough for the substitution above, so an unchanged counter shows that
        // no other was started.
        Game.Run(4);
        Assert.Equal("0.5", View.reloader.Text);
    }

    [Fact]
    public void The_number_keys_send_a_second_man_while_the_first_is_on_his_way()
    {
        Break(Modules.First(static man => man.IsReloaderRole));
        Break(Modules.First(static man => man.IsDriverRole));
        Game.Press(Key.F2);
        Game.Press(Key.Digit1);
        // F2 is not pressed again: the choice must stay open after the first man while another
        // post is empty.
        Game.Press(Key.Digit2);
        Assert.Equal(2, BaseInitSystem.MainPlayer!.VehicleBuffContainer!.GetBuffCount<VehicleModuleCrewSubstituteBuff>());
    }

    [Fact]
    public void Only_who_chooses_so_does_without_the_picture()
    {
        BaseGraphicSetting graphics = CommonDataManager.Instance.GetBaseGraphic();
        // The module status is low in both rounds. It takes effect only at the custom level, so
        // the preset named low keeps the picture.
        foreach (EGraphicLevel level in new[] { EGraphicLevel.low, EGraphicLevel.custom })
        {
            (graphics.graphicLevel, graphics.moduleStatus) = (level, ELevelMoreMoreOption.low);
            graphics.ApplyGraphic();
            Game.Run(0.02f);
            Assert.Equal(level != EGraphicLevel.custom, Game.IsSeen(View.topCameraRT));
        }
    }

    /// <summary>
    /// The damage equals the maximum of hit points, so one blow is enough whatever the module has
    /// left.
    /// </summary>
    private static void Break(InternalModule module) => module.Component!.DoDamage(null, module.Component.MaxHitPoint);

    /// <summary>
    /// Reads the colour set for this one renderer, not that of its material.
    /// </summary>
    private static Color ColorOf(MeshRenderer shape) =>
        shape.Overrides.TryGet(ShaderProperty.Id("_BaseColor"), out Vector4 color) ? new Color(color.X, color.Y, color.Z, color.W) : default;

    /// <summary>Pixels that meet a condition, relative to the middle of the picture: to the right and upwards.</summary>
    private static Vector2[] PlacesOf(PixelBlock picture, Func<byte[], bool> isWanted) =>
    [
        .. picture.Pixels.Chunk(4).Index().Where(pixel => isWanted(pixel.Item))
            .Select(static pixel => new Vector2(pixel.Index % Size, pixel.Index / Size) - new Vector2(Size / 2))
    ];

    /// <summary>
    /// Aims the camera at a point 1000 m from the turret, where 0 is north and 90 is east. The
    /// turret follows at its own speed, so the method waits until it is within 2 degrees.
    /// </summary>
    private void LookTo(float degrees)
    {
        _tank.vehicleComponents.playerCamera!.SetCameraDirection(Turret.Position + Vector3.Transform(Vector3.UnitZ * 1000, Turn.Euler(0, degrees, 0)));
        Game.RunUntil(() => MathF.Abs(_tank.vehicleComponents.mainTurretController!.turretTraverseAngle - degrees) < 2, atMostSeconds: 30);
    }

    /// <summary>The game is headless, so the painter gets a graphics device of its own.</summary>
    private PixelBlock Paint()
    {
        using SdlDisplay display = OffscreenDisplay.Open(new Int2(Size, Size));
        // Using declarations are disposed in reverse order, so the painter and the texture go
        // before the device, and the display that provides its functions goes last.
        using var device = new GlDevice(display.Gl.FindFunction);
        using var texture = new RenderTexture(Size, Size, depth: null);
        using var painter = new TopModuleRTPainter(texture, cameraHeight: 15, orthoSize: 5) { Device = device };
        // With no interval, the ticks below can paint although no time passes.
        painter.SetInterval(0);

        // The first picture lacks textures that are still being uploaded, and is painted again although nothing has changed.
        Assert.True(painter.Tick(0, Display, Turret.Position, Turret.Rotation));
        device.Submit(new CommandList());
        Assert.True(painter.Tick(0, Display, Turret.Position, Turret.Rotation));
        Assert.False(painter.Tick(0, Display, Turret.Position, Turret.Rotation));

        // Reading a picture back needs the frames of a host.
        using var host = new SceneHost(new StepClock());
        host.AddService(new DisplayService(display));
        host.AddService(new RenderPipeline(device));
        PixelBlock? picture = null;
        bool isBack = false;
        // The pixels arrive in a later frame through the callback, so the loop steps the host
        // until the flag is set.
        device.Read(texture, new RectInt(0, 0, Size, Size), pixels => (picture, isBack) = (pixels, true));
        while (!isBack)
            host.StepFrame(0.02f);
        return picture!;
    }
}
