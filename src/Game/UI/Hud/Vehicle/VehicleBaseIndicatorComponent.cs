/*
 * Turns each IndicatorEvent into two effects, which separate player settings switch on. OnHit adds
 * an arrow to a list and, if no flash is running, starts one. Update then works by time: it ages,
 * turns and removes the arrows and counts the flash down. The arrows are controls cloned into the
 * panels of their templates, so OnDeactivate has to take them out again.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Camera = Vantrel.Engine.Camera;
using Color = Avalonia.Media.Color;

namespace Vantrel.Core;

/// <summary>Directions of hits taken: an arrow for each around the crosshair, and a flash along the screen's edge.</summary>
public sealed class VehicleBaseIndicatorComponent : VehicleBaseComponent, IUpdatable
{
    private const float ArrowSeconds = 5;
    private const float FlashSeconds = 1.5f;

    /// <summary>
    /// The gradient's radius of 0.72 slightly exceeds the 0.707 from centre to corner, in relative
    /// units. A corner thus lies at 0.98 of the gradient, with an alpha of about 144 of 255, and
    /// the middle is clear out to 0.55 * 0.72 = 0.4.
    /// </summary>
    private static readonly IBrush PiercedFlash = CreateVignetteBrush(Colors.Red), NotPiercedFlash = CreateVignetteBrush(Colors.Black);

    /// <summary>Flash for the supervised edition, in which nothing may look like blood.</summary>
    private static readonly IBrush SupervisedFlash = CreateVignetteBrush(Colors.Magenta);

    private readonly List<IndicatorInfo> _indicatorInfos = [];
    private float _playEffectTime;

    private Camera? MainCamera => Vehicle.GetMainCamera();

    public override void OnActivate() => view.beHitEffect.IsVisible = false;

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<IndicatorEvent>(OnHit);
    }

    public void Update(float dt)
    {
        // Backwards, because Remove shortens the list: going forwards, the arrow after a removed
        // one would be skipped for a frame.
        for (int i = _indicatorInfos.Count - 1; i >= 0; i--)
        {
            IndicatorInfo info = _indicatorInfos[i];
            if (info.Age > ArrowSeconds)
            {
                Remove(info);
                continue;
            }

            info.Age += dt;
            // Computed anew each frame, since the arrow has to keep pointing at the origin of the
            // hit while the player looks around. Without a camera it keeps its last angle but
            // still ages.
            if (MainCamera is { } camera)
                info.Rotation.Angle = Vantrel.Engine.Turn.Signed(VectorMath.Horizontal(camera.Transform.Forward), VectorMath.Horizontal(-info.InDir), Vector3.UnitY);
        }

        if (_playEffectTime <= 0)
            return;

        _playEffectTime -= dt;
        view.beHitEffect.IsVisible = _playEffectTime > 0;
    }

    public override void OnDeactivate()
    {
        // Iterates over a copy, as Remove changes the list and would invalidate its enumerator.
        foreach (IndicatorInfo info in _indicatorInfos.ToArray())
            Remove(info);
        base.OnDeactivate();
    }

    /// <summary>Vignette: strongest in the corners, and clear around the crosshair.</summary>
    private static IImmutableBrush CreateVignetteBrush(Color color) => new RadialGradientBrush
    {
        RadiusX = new RelativeScalar(0.72, RelativeUnit.Relative),
        RadiusY = new RelativeScalar(0.72, RelativeUnit.Relative),
        GradientStops = [new GradientStop(new Color(0, color.R, color.G, color.B), 0.55), new GradientStop(new Color(150, color.R, color.G, color.B), 1)]
    }.ToImmutable();

    private void OnHit(IndicatorEvent hit)
    {
        MiscSetting setting = CommonDataManager.Instance.GetMiscSetting();
        if (setting.isDamageIndicator == EToggleOption.opened)
            AddArrow(hit.inDir, hit.isPierced);
        // A hit during a flash neither restarts nor recolours it: after a hit that did not pierce,
        // the flash stays black for its 1.5 seconds even if the next one pierces.
        if (setting.isDamageScreenEffect == EToggleOption.opened && _playEffectTime <= 0)
            Flash(hit.isPierced);
    }

    private void AddArrow(Vector3 inDir, bool isPierced)
    {
        TemplateSlot template = !isPierced ? view.notPierced : GameDataManager.isSupervisedVersion ? view.supervisedPierced : view.pierced;
        // Shared by the control and its IndicatorInfo, so that Update turns the arrow just by
        // setting the angle.
        var turn = new RotateTransform();
        Control arrow = template.CloneInto((Panel)template.Parent!);
        arrow.RenderTransform = turn;
        _indicatorInfos.Add(new IndicatorInfo(inDir, arrow, turn));
    }

    private void Remove(IndicatorInfo info)
    {
        ((Panel)info.Arrow.Parent!).Children.Remove(info.Arrow);
        _indicatorInfos.Remove(info);
    }

    private void Flash(bool isPierced)
    {
        _playEffectTime = FlashSeconds;
        view.beHitEffect.Background = !isPierced ? NotPiercedFlash : GameDataManager.isSupervisedVersion ? SupervisedFlash : PiercedFlash;
        view.beHitEffect.IsVisible = true;
        UiAnimation.Play(view.beHitEffect, "Flash");
    }

    /// <summary>An arrow, and the direction from the attacker.</summary>
    private sealed class IndicatorInfo(Vector3 inDir, Control arrow, RotateTransform turn)
    {
        public Vector3 InDir => inDir;
        public Control Arrow => arrow;
        public RotateTransform Rotation => turn;
        public float Age { get; set; }
    }
}
