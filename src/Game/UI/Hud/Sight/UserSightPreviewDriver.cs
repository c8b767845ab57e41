using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Preview of a sight without a vehicle, for designers of sights. Draws into the canvas of its object.</summary>
public sealed class UserSightPreviewDriver : SceneComponent
{
    public UserSightData? sightData;
    public Camera? camera;
    public float velocity = 360;
    public float gravity = 9.8f;

    /// <summary>In degrees; negative if the gun is raised.</summary>
    public float fireAngle;

    private UserSightElement? _element;

    protected override void OnFirstFrame()
    {
        if (sightData is null || camera is null || Object.Get<UiCanvas>()?.Root is not Panel screen)
            return;

        _element = new UserSightElement();
        _element.Setup(sightData, camera);
        screen.Children.Add(_element);
    }

    protected override void OnFrame(float dt) => _element?.SetBallisticParams(velocity, gravity, fireAngle, drag: 0);

    protected override void OnRemoved() => (_element?.Parent as Panel)?.Children.Remove(_element!);
}
