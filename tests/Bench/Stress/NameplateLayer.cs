using System.Diagnostics;
using System.Numerics;
using Avalonia.Controls;
using Avalonia.Media;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

/// <summary>Moves a nameplate with each tank, as the display of a battle does.</summary>
internal sealed class NameplateLayer : SceneComponent
{
    private static readonly Vector3 AboveTheTurret = new(0, 3.4f, 0);

    private readonly Canvas _layer = new();
    private readonly List<(SceneObject Tank, Nameplate Plate)> _plates = [];

    public Camera Camera = null!;
    public IReadOnlyList<SceneObject> Tanks = [];

    /// <summary>Time to update all nameplates, in milliseconds.</summary>
    public List<double> Times { get; } = new(1 << 15);

    protected override void OnCreated()
    {
        SceneHost.Current.Service<UiService>().Ui.Open(_layer, UiBand.Screens, 0);
        foreach (SceneObject tank in Tanks)
        {
            int number = _plates.Count;
            var plate = new Nameplate($"Commander {number + 1}", number % 2 == 0 ? Brushes.DeepSkyBlue : Brushes.Tomato);
            plate.Build(_layer, EWorldUIAnchor.BottomCenter, null!);
            _plates.Add((tank, plate));
        }
    }

    protected override void OnLateFrame(float dt)
    {
        long start = Stopwatch.GetTimestamp();
        if (!WorldUIProjector.TryBegin(_layer, Camera, out WorldUIProjector projector))
            return;

        for (int i = 0; i < _plates.Count; i++)
        {
            (SceneObject tank, Nameplate plate) = _plates[i];
            if (!projector.TryProject(tank.Transform.Position + AboveTheTurret, 100, out Vector2 place))
            {
                plate.Hide();
                continue;
            }

            float distance = Vector3.Distance(projector.CameraPosition, tank.Transform.Position);
            plate.Write(0.5f + 0.5f * MathF.Sin((int)GameTime.Now + i), distance);
            plate.SetOpacity(1.6f - distance / 100);
            plate.Place(place);
        }

        Times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
    }
}
