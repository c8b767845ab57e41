using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>A part of the displays of a ground vehicle. The elements go with it, so it need not stop listening to them.</summary>
public abstract class TankUIComponent : CanvasChildComponent
{
    protected static bool IsMobile => InputActionManager.IsTouchScreen();

    protected TankUICtrl root => (TankUICtrl)RootUI;
    protected TankUIPanel_UIViewResource view { get; private set; } = null!;
    protected VehicleInitSystem vehicleInitSystem => root.vehicleInitSystem!;
    protected VehicleComponents VehicleComponents => vehicleInitSystem.vehicleComponents;
    protected VehicleCameraPlugin? playerCamera => VehicleComponents.playerCamera;
    protected IVehiclePawn? PawnPlayerController => VehicleComponents.baseVehiclePawn;
    protected VehiclePlayerBehavior? controller => VehicleComponents.battleVehiclePawn?.Behavior as VehiclePlayerBehavior;

    public override void OnActivate() => view = root.GetView()!;

    /// <summary>Shows the key of a button, if the player wants to be told.</summary>
    /// <param name="touchText">The key of the word that a touch screen shows in its place.</param>
    protected static void ShowKey(TextBlock label, InputAction? action, string? touchText = null) => KeyHint.Show(label, action, touchText);

    /// <summary>A button that lies in another one keeps its clicks to itself.</summary>
    protected void OnClick(Button button, Action action)
    {
        Listen(() => button.Click += Handle, () => button.Click -= Handle);

        void Handle(object? sender, RoutedEventArgs e)
        {
            e.Handled = true;
            action();
        }
    }

    /// <summary>Hands over the state of the camera now, and whenever it changes: displays can open while the player looks through the sight.</summary>
    protected void OnZoom(Action<CameraState> handler)
    {
        if (playerCamera is not { } camera)
        {
            handler(default);
            return;
        }

        Listen(() => camera.OnZoomStateChanged += handler, () => camera.OnZoomStateChanged -= handler);
        handler(new CameraState(camera.inZoomState, camera.cameraZoomType));
    }

    protected void OnGunsChanged(Action handler)
    {
        ObservedList<TankFire> guns = VehicleComponents.tankfireList;
        Listen(guns, Handle);

        void Handle(ObservedList<TankFire> list, ListChangedEventArgs<TankFire> change) => handler();
    }
}
