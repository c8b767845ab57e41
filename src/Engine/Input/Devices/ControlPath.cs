using System.IO.Enumeration;

namespace Vantrel.Engine;

/// <summary>
/// Names controls: "&lt;Gamepad&gt;/leftStick/up", "*/{Back}" for whatever goes back on any device,
/// "&lt;Touchscreen&gt;/touch*/press" for any finger, "&lt;Keyboard&gt;/'z'" for the key on which the player reads a Z: "&lt;Keyboard&gt;/z"
/// is the one at the place that it has on an American keyboard. Case does not matter.
/// </summary>
internal readonly record struct ControlPath(string Device, string Control)
{
    public static ControlPath Parse(string path)
    {
        int slash = path.IndexOf('/');
        string device = slash < 0 ? "" : path[..slash].Trim();
        string control = path[(slash + 1)..].Trim();
        if (device.StartsWith('<') && device.EndsWith('>'))
            device = device[1..^1];
        if (device.Length == 0 || control.Length == 0 || device.AsSpan().ContainsAny('<', '>') || control.StartsWith('{') != control.EndsWith('}'))
            throw new FormatException($"'{path}' does not name a control. An example: <Keyboard>/space");

        return new ControlPath(device, control);
    }

    public IEnumerable<InputControl> FindAll(InputDevice device)
    {
        if (Device != "*" && !Device.Equals(device.Layout, StringComparison.OrdinalIgnoreCase))
            return [];

        string control = Control;
        if (control.StartsWith('{'))
            return device.Controls.Where(c => c.Usages.Contains(control[1..^1], StringComparer.OrdinalIgnoreCase));
        if (control.Contains('*'))
            return device.Controls.Where(c => FileSystemName.MatchesSimpleExpression(control, c.Name));

        InputControl? exact = null;
        if (control.StartsWith('\''))
        {
            // Where no key has the letter, as on a Greek keyboard, players look for it at its usual place.
            control = control.Trim('\'');
            exact = device.Controls.FirstOrDefault(c => c.Label.Equals(control, StringComparison.OrdinalIgnoreCase));
        }

        exact ??= device.Find(control);
        return exact is null ? [] : [exact];
    }
}
