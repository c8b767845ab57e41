namespace Vantrel.Engine;

/// <summary>Waits for the player to press the control that an action should get.</summary>
internal sealed class ControlListener
{
    private readonly TaskCompletionSource<string?> _answer = new();
    private readonly ControlPath _cancel;
    private readonly List<ControlPath> _excluded;

    public ControlListener(string cancelPath, IEnumerable<string> excluded, CancellationToken token)
    {
        _cancel = ControlPath.Parse(cancelPath);
        _excluded = [.. excluded.Select(ControlPath.Parse)];
        token.Register(() => _answer.TrySetCanceled(token));
    }

    public Task<string?> Answer => _answer.Task;

    /// <summary>Returns true if the event is the one that ends the wait.</summary>
    public bool Hears(in InputEvent e, InputDevice device)
    {
        // Applies the event to an empty state of the device, in which only this control is pressed.
        float[] values = new float[device.Values.Length];
        if (e.IsRepeat || device is Touchscreen || !device.Apply(e, values))
            return false;

        foreach (InputControl control in device.Controls)
        {
            if (control.Kind != ControlKind.Button || control.IsDerived || control.ReadFrom(values).X < InputBinding.DefaultPressPoint)
                continue;

            if (_cancel.FindAll(device).Contains(control))
                return _answer.TrySetResult(null);
            if (!_excluded.Exists(path => path.FindAll(device).Contains(control)))
                return _answer.TrySetResult(control.Path);
        }

        return false;
    }
}
