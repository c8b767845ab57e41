using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Part of the vehicle HUD. Need not unsubscribe from the HUD's elements, which are destroyed at the same time.</summary>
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

    /// <summary>Shows the hint on a button, if key hints are on: its key or a word.</summary>
    /// <param name="touchText">Text key of the word.</param>
    protected static void ShowKey(TextBlock label, InputAction? action, string? touchText = null) => KeyHint.Show(label, action, touchText);

    /// <summary>Calls the action at a click on the button. The click does not reach an enclosing button.</summary>
    protected void OnClick(Button button, Action action)
    {
        Listen(() => button.Click += Handle, () => button.Click -= Handle);

        void Handle(object? sender, RoutedEventArgs e)
        {
            e.Handled = true;
            action();
        }
    }

    /// <summary>
    /// Calls the handler with the camera's state now and on every change: the HUD can open while the player looks through the sight.
    /// </summary>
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
