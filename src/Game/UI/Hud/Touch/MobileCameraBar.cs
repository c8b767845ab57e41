using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core;

/// <summary>Raised when a finger turns the camera.</summary>
public sealed class VehicleCameraMoveEvent : IVtrEvent
{
    /// <summary>In degrees: X to the right, Y downwards.</summary>
    public Vector3 Delta;

    public override void OnRecycled() => Delta = Vector3.Zero;
}

public sealed class VehicleCameraMoveEndEvent : IVtrEvent;

/// <summary>
/// Area where a finger's drag turns the camera. Around a button, it lets
/// the thumb go on aiming while firing, if the player has enabled this.
/// </summary>
public sealed class MobileCameraBar : Border
{
    /// <summary>Rotation for each inch that a fast finger moves: in degrees, and in the units of an aircraft's view.</summary>
    private const float GroundSpeed = 85, FlightSpeed = 1000;

    /// <summary>Last position of each finger, oldest finger first.</summary>
    private readonly List<(IPointer Finger, Point Place)> _fingers = [];

    public MobileCameraBar()
    {
        Classes.Add(UiInput.BlockCameraInputClass);
        AddHandler(PointerPressedEvent, HandlePressed, handledEventsToo: true);
        AddHandler(PointerMovedEvent, HandleMoved, handledEventsToo: true);
        AddHandler(PointerReleasedEvent, (_, e) => RemoveFinger(e.Pointer), handledEventsToo: true);
    }

    /// <summary>Raised with the movement of the finger: X is downwards, Y to the right.</summary>
    public event Action<Vector2>? OnFlightCameraDragged;

    /// <summary>Whether this is an area for the camera only, not one around a button.</summary>
    public bool isTouchBar { get; set; }

    private void HandlePressed(object? sender, PointerPressedEventArgs e)
    {
        // Remove cancelled fingers here, as they raise no release event.
        _fingers.RemoveAll(known => known.Finger.Captured is null || known.Finger == e.Pointer);
        _fingers.Add((e.Pointer, e.GetPosition(null)));
    }

    private void HandleMoved(object? sender, PointerEventArgs e)
    {
        int index = IndexOf(e.Pointer);
        if (index < 0 || e.Pointer.Captured is null)
            return;

        Point delta = e.GetPosition(null) - _fingers[index].Place;
        _fingers[index] = (e.Pointer, e.GetPosition(null));
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        if (!isTouchBar && !settings.buttonAffectCamera.ToBool() || index > 0 && !settings.multiTouchSupport.ToBool())
            return;

        Vector2 inches = new Vector2((float)delta.X, (float)delta.Y) * (UiHost.Of(this)!.Scale / SceneHost.Current.Service<DisplayService>().Display.Dpi);
        inches *= StaticResourcesReferences.Instance?.TouchInputCurve?.Evaluate(MathF.Min(inches.Length(), 1)) ?? 1;
        OnFlightCameraDragged?.Invoke(new Vector2(inches.Y, inches.X) * FlightSpeed);

        VehicleCameraMoveEvent move = RecyclableVtrEvent.Get<VehicleCameraMoveEvent>();
        move.Delta = new Vector3(inches * GroundSpeed, 0);
        VtrEventManager.DispatchEvent(move);
    }

    private void RemoveFinger(IPointer finger)
    {
        if (IndexOf(finger) is not (>= 0 and var index))
            return;

        _fingers.RemoveAt(index);
        VtrEventManager.FastDispatchEvent<VehicleCameraMoveEndEvent>();
    }

    private int IndexOf(IPointer finger)
    {
        for (int i = 0; i < _fingers.Count; i++)
        {
            if (_fingers[i].Finger == finger)
                return i;
        }

        return -1;
    }
}
