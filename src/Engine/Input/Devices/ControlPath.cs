using System.IO.Enumeration;

namespace Vantrel.Engine;

/// <summary>
/// Path to a control: "&lt;Gamepad&gt;/leftStick/up", "*/{Back}" for the control with this usage on any device,
/// "&lt;Touchscreen&gt;/touch*/press" for any finger. "&lt;Keyboard&gt;/'z'" is the key that is labelled Z on the player's
/// layout, "&lt;Keyboard&gt;/z" the one at the position of Z on an American keyboard. Case does not matter.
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
            // If no key has the letter, as on a Greek keyboard, the one at its usual position is used.
            control = control.Trim('\'');
            exact = device.Controls.FirstOrDefault(c => c.Label.Equals(control, StringComparison.OrdinalIgnoreCase));
        }

        exact ??= device.Find(control);
        return exact is null ? [] : [exact];
    }
}
