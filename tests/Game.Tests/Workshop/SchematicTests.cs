/*
 * Drives the schematic controls with pointer input on a panel of fixed size and checks what
 * reaches the bound record. Begin connects the callbacks and attaches a control, after which the
 * test binds its record. Drag and ToScreen turn panel coordinates into screen positions, and Fit
 * does the same job for the layout coordinates of the running gear. The expected positions are
 * worked out from the panel's 360 by 190, so a new size or margin means new figures here.
 */
using Avalonia;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.UI.Toolkit;
using Xunit;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Vantrel.Tests.Workshop;

/// <summary>The schematic drawings, and their handles with real pointer input.</summary>
public sealed class SchematicTests : IDisposable
{
    private readonly UiRig _rig = new(paints: true);
    private readonly Panel _host = new() { Width = 360, Height = 190, Background = Avalonia.Media.Brushes.Black };
    private readonly TextBlock _reading = new();
    /// <summary>
    /// Collects the callbacks in the order of their arrival, so a test can check the whole course
    /// of a drag.
    /// </summary>
    private readonly List<string> _told = [];

    public SchematicTests()
    {
        _host.Children.Add(_reading);
        _rig.Show(_host);
    }

    public void Dispose()
    {
        // The picture is saved before the errors are checked, so a test that fails on them still
        // leaves one when the variable names a folder.
        if (Environment.GetEnvironmentVariable("TARNHOLD_PICTURES") is { Length: > 0 } folder)
            _rig.Save(Path.Combine(folder, $"schematic-{TestContext.Current.TestMethod?.MethodName}.png"));
        Assert.Empty(_rig.Errors);
        _rig.Dispose();
    }

    [Fact]
    public void A_turret_turns_as_far_as_its_handle_says()
    {
        var turret = new DIYUserCustomizeTurretProperty();
        turret.SetPropertyInfos();
        turret.maxTurretAngle.SetValue(90);
        var schematic = new TurretSchematicControl(_host, _reading);
        Begin(schematic);
        schematic.Bind(turret);

        // The left dial has its centre at (90, 84) and a radius of 72; its right handle is at 3 o'clock.
        Drag(new Point(162, 84), new Point(160, 85));
        // A movement of two pixels is no drag yet: no callback comes, and the value stays switched
        // off.
        Assert.Empty(_told);
        Assert.False(turret.maxTurretAngle.isEnabled);

        Drag(new Point(162, 84), new Point(150, 60), new Point(90 + 40, 84 - 40));
        // The pointer ends 40 to the right of the centre and 40 above it. The angle counts from
        // the top, with 90 at 3 o'clock, so this is 45.
        Assert.Equal(45, turret.maxTurretAngle.GetValue(), 1f);
        Assert.True(turret.maxTurretAngle.isEnabled);
        // The way has two points and so brings two changes, between one beginning and one end.
        Assert.Equal(["begin", "change", "change", "end"], _told);
        Assert.EndsWith($"{turret.maxTurretAngle.GetValue():F0}°", _reading.Text);

        // The lower handle of the right dial sets how far the gun sinks.
        (double sin, double cos) = Math.SinCos(double.DegreesToRadians(turret.DownMaxDegree.GetValue()));
        // The grip is computed from the current angle, around the centre (270, 84). Y grows
        // downwards on the panel, so a positive sine lies below the horizontal, and the target is
        // 45 degrees down.
        Drag(new Point(270 + 72 * cos, 84 + 72 * sin), new Point(270 + 40, 84 + 40));
        Assert.Equal(45, turret.DownMaxDegree.GetValue(), 1f);
    }

    [Fact]
    public void A_shell_gets_heavier_and_thicker_by_its_handles()
    {
        var shell = new PenetrateBulletProperty();
        shell.SetPropertyRange();
        var schematic = new ShellSchematicControl(_host, _reading);
        Begin(schematic);
        schematic.Bind(shell);
        // In numbers: the drawing area is 328 by 132, the axis lies at 82, the shell's radius is
        // 47.52 and its body is 111.52 long, starting at 16.
        const double height = 190 - 26 - 32, width = 360 - 32, middle = height / 2 + 16, radius = 0.36 * height, body = 0.34 * width;

        Drag(new Point(16 + body, middle + radius), new Point(16 + 2 * body, middle));
        Assert.Equal(10, shell.mass.GetValue(), 0.1f);

        Drag(new Point(16 + body / 2, middle - radius), new Point(16 + body / 2, middle - radius + radius / 2));
        Assert.InRange(shell.caliber.GetValue(), 48, 52);
        // The grip is where it was before, although the calibre has changed. The pointer goes far
        // past the axis and out of the panel, and the calibre stops at 1.
        Drag(new Point(16 + body / 2, middle - radius), new Point(16 + body / 2, 600));
        Assert.Equal(1, shell.caliber.GetValue());
    }

    [Fact]
    public void Wheels_are_dragged_and_sized()
    {
        (DIYProceduralTrackData data, DIYUserCustomizeProceduralTrackProperty record) = MakeGear();
        var schematic = new TrackSchematicControl(_host);
        Begin(schematic);
        (ETrackSchematicPart, int)? asked = null;
        schematic.onPartDoubleClicked = (part, index) => asked = (part, index);
        schematic.Bind(data, record);
        Func<Vector2, Point> place = Fit(new TrackSchematicLayout(data, record));
        // Pixels for one unit of the layout, found from two places one unit apart.
        double scale = place(new Vector2(1, 0)).X - place(default).X;

        SchematicWheel second = new TrackSchematicLayout(data, record).Wheels.Single(static wheel => wheel is { Part: ETrackSchematicPart.RoadWheel, Index: 1 });
        // Moves the wheel 0.2 units along the hull. The 30 pixels downwards must have no effect on
        // the result.
        Drag(place(second.Center), place(second.Center) + new Point(0.2 * scale, 30));
        Assert.Equal(0.2f, record.roadWheelForward.GetValue(), 0.01f);

        // The kind of wheel that was clicked last has a handle on the rim.
        place = Fit(new TrackSchematicLayout(data, record));
        // The first drag changed the record, and with it possibly the bounds, so scale and wheel
        // are taken from a new layout.
        scale = place(new Vector2(1, 0)).X - place(default).X;
        second = new TrackSchematicLayout(data, record).Wheels.Single(static wheel => wheel is { Part: ETrackSchematicPart.RoadWheel, Index: 1 });
        float diagonal = 0.7071f * second.Radius;
        // Grips the rim at 45 degrees and pulls it outwards by 0.0707 on both axes, which is 0.1
        // along the diagonal: the radius grows from 0.34 to 0.44.
        Drag(place(second.Center + new Vector2(diagonal)), place(second.Center + new Vector2(diagonal + 0.0707f)));
        Assert.Equal(0.44f, record.roadWheelRadius.GetValue(), 0.01f);

        Vector2 center = ToScreen(place(new TrackSchematicLayout(data, record).CenterOfGravity));
        // Two clicks in the same place make the double click.
        _rig.Click(center);
        _rig.Click(center);
        Assert.Equal((ETrackSchematicPart.CenterOfGravity, 0), asked);
    }

    [Fact]
    public void Tyres_stand_without_a_belt()
    {
        (DIYProceduralTrackData data, DIYUserCustomizeProceduralTrackProperty record) = MakeGear();
        record.trackEnable.isEnabled = false;
        Assert.Empty(new TrackSchematicLayout(data, record).Wheels);

        record.tireProperties.AddRange([new TireProperty(), new TireProperty()]);
        record.tireProperties[1].position.SetValue(new SerializeVector3(1, -0.2f, 0));
        var layout = new TrackSchematicLayout(data, record);
        Assert.Equal([ETrackSchematicPart.Tire, ETrackSchematicPart.Tire], layout.Wheels.Select(static wheel => wheel.Part));
        Assert.Empty(layout.TrackNodes);
        // Without a belt, the ground lies at the height given to the second tyre.
        Assert.Equal(-0.2f, layout.Ground);
    }

    /// <summary>
    /// Builds the data by hand, so the layouts rest on these anchor points and the record's
    /// defaults, and no game has to load a part.
    /// </summary>
    private static (DIYProceduralTrackData, DIYUserCustomizeProceduralTrackProperty) MakeGear()
    {
        var data = new DIYProceduralTrackData();
        data.RoadWheelStartPoint.localPosition = new Vector3(0, 0, 1.6f);
        data.SupportWheelStartPoint.localPosition = new Vector3(0, 0.8f, 1.2f);
        data.FrontUpperWheelPoint.localPosition = new Vector3(0, 0.3f, 2.5f);
        data.BackUpperWheelPoint.localPosition = new Vector3(0, 0.3f, -2.5f);
        var record = new DIYUserCustomizeProceduralTrackProperty(data);
        record.SetPropertyInfos();
        record.centerOfGravityHeight.SetValue(1.4f);
        return (data, record);
    }

    /// <summary>The transform of the drawing, which is as large as fits, with a margin.</summary>
    private static Func<Vector2, Point> Fit(TrackSchematicLayout layout)
    {
        (Vector2 least, Vector2 most) = layout.GetBounds();
        (Vector2 size, Vector2 middle) = (most - least, (most + least) / 2);
        // A margin of 14 on each side leaves 332 by 162. The smaller ratio wins: a gear of 6.64 by
        // 1.62 allows 50 and 100, so it is drawn at 50. Y is then turned round, because the layout
        // counts upwards and the panel downwards.
        double scale = Math.Min((360 - 28) / size.X, (190 - 28) / size.Y);
        return place => new Point(180 + (place.X - middle.X) * scale, 95 - (place.Y - middle.Y) * scale);
    }

    /// <summary>
    /// Runs one frame after attaching, so the control has been through the rig before pointer input
    /// arrives.
    /// </summary>
    private void Begin<TPart, TValues>(SchematicControl<TPart, TValues> schematic) where TPart : struct where TValues : class
    {
        schematic.onBeginDrag = () => _told.Add("begin");
        schematic.onValueChanged = () => _told.Add("change");
        schematic.onEndDrag = () => _told.Add("end");
        schematic.Attach();
        _rig.Frame();
    }

    /// <summary>
    /// Presses at the first point and moves through the others; all of them are in panel
    /// coordinates.
    /// </summary>
    private void Drag(Point from, params ReadOnlySpan<Point> way)
    {
        Vector2[] path = new Vector2[way.Length];
        for (int i = 0; i < way.Length; i++)
            path[i] = ToScreen(way[i]);
        _rig.Drag(ToScreen(from), path);
    }

    /// <summary>
    /// TranslatePoint gives null when the panel and the root are not in one visual tree, so the
    /// panel has to be shown first, as the constructor does.
    /// </summary>
    private Vector2 ToScreen(Point place) => _rig.Ui.ToScreen(_host.TranslatePoint(place, _rig.Ui.Root)!.Value);
}
