namespace Vantrel.Core;

/// <summary>Keeps its object the mirror image of a panel, so that the two wings cannot differ.</summary>
public sealed class MirrorAeroWingComponent : SceneComponent
{
    public AeroWingComponent? targetWing;

    private AeroWingComponent _wing = null!;
    private AeroWingControlComponent _control = null!;
    private AeroWingComponent? _followed;
    private AeroWingControlComponent? _followedControl;

    // Create the panel at once, since the aircraft collects its panels while it is assembled.
    protected override void OnCreated()
    {
        _wing = Object.Get<AeroWingComponent>() ?? Object.Add<AeroWingComponent>();
        _control = Object.Get<AeroWingControlComponent>() ?? Object.Add<AeroWingControlComponent>();
        Mirror();
    }

    protected override void OnFrame(float dt) => Mirror();

    private void Mirror()
    {
        if (!targetWing.Exists() || targetWing == _wing)
            return;

        if (_followed != targetWing)
            (_followed, _followedControl, Name) = (targetWing, targetWing.Object.Get<AeroWingControlComponent>(), $"{targetWing.Name}(Mirror)");

        Transform source = targetWing.Transform;
        Quaternion turn = source.LocalRotation;
        Transform.LocalScale = source.LocalScale with { X = -source.LocalScale.X };
        Transform.SetLocalPose(source.LocalPosition with { X = -source.LocalPosition.X }, turn with { X = -turn.X, W = -turn.W });
        _wing.SetData(targetWing.Data);
        if (_followedControl is not null)
            _control.SetData(_followedControl.Data);
    }
}
