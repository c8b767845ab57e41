using System.Globalization;
using System.Text.RegularExpressions;

namespace Vantrel.Engine;

/// <summary>
/// Reads the description of an action set:
/// <code>
/// set GameControl
/// scheme Keyboard: &lt;Keyboard&gt;, &lt;Mouse&gt;
///
/// map Ground 7d3c…
/// Move 41af… Button
///     Keyboard: vector "WASD" (up &lt;Keyboard&gt;/w, down &lt;Keyboard&gt;/s, left &lt;Keyboard&gt;/a, right &lt;Keyboard&gt;/d)
///     GamePad: &lt;Gamepad&gt;/leftStick deadzone scale(2, 2)
/// Aim 90b2… Value Vector2 check invertY
///     : &lt;Mouse&gt;/delta
///     GamePad: none
/// </code>
/// An action has a GUID, a type, perhaps a kind of control, "check" for one that also counts what is held when it is
/// switched on, and modifiers. Its bindings are indented: groups, separated by ";", a colon, then a control, a composite
/// (axis, vector or modifier) or "none", then modifiers: scale(x, y), invertY, deadzone, pressRelease(press point).
/// Lines that begin with # are remarks. The order of bindings must stay, since players' settings count them.
/// </summary>
internal sealed partial class ActionAssetParser
{
    private readonly List<InputActionMap> _maps = [];
    private readonly List<InputControlScheme> _schemes = [];
    private string _name = "";

    /// <summary>The actions of the map, and the bindings of the action, that are being parsed.</summary>
    private List<InputAction>? _actions;
    private List<InputBinding>? _bindings;

    public static InputActionAsset Read(string text)
    {
        var reader = new ActionAssetParser();
        int number = 0;
        foreach (string line in text.Split('\n'))
        {
            number++;
            try
            {
                reader.ReadLine(line.TrimEnd());
            }
            catch (Exception e) when (e is FormatException or ArgumentException)
            {
                throw new FormatException($"Action set '{reader._name}', line {number}: {e.Message}", e);
            }
        }

        return new InputActionAsset(reader._name, reader._maps, reader._schemes);
    }

    private void ReadLine(string line)
    {
        string content = line.TrimStart();
        if (content.Length == 0 || content[0] == '#')
            return;

        if (content.Length < line.Length)
            ReadBinding(content);
        else if (line.StartsWith("set ", StringComparison.Ordinal))
            _name = line[4..].Trim();
        else if (line.StartsWith("scheme ", StringComparison.Ordinal))
            ReadScheme(line[7..]);
        else if (line.StartsWith("map ", StringComparison.Ordinal))
            ReadMap(line[4..]);
        else
            ReadAction(line);
    }

    private void ReadScheme(string text)
    {
        string[] parts = text.Split(':', 2, StringSplitOptions.TrimEntries);
        if (parts.Length < 2)
            throw new FormatException("a scheme needs its devices after a colon");
        _schemes.Add(new InputControlScheme(parts[0], parts[0], parts[1].Split(',', StringSplitOptions.TrimEntries)));
    }

    private void ReadMap(string text)
    {
        string[] parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (parts.Length != 2)
            throw new FormatException("a map needs a name and a GUID");
        _actions = [];
        _bindings = null;
        _maps.Add(new InputActionMap(parts[0], Guid.Parse(parts[1]), _actions));
    }

    private void ReadAction(string line)
    {
        Match match = ActionLine().Match(line);
        if (_actions is null || !match.Success)
            throw new FormatException($"'{line}' is no action. It needs a map above it, a name, a GUID and a type");

        _bindings = [];
        _actions.Add(new InputAction(
            match.Groups["name"].Value, Guid.Parse(match.Groups["id"].Value), Enum.Parse<InputActionType>(match.Groups["type"].Value), _bindings)
        {
            Map = _maps[^1],
            ExpectedControl = match.Groups["control"].Value,
            ChecksInitialState = match.Groups["check"].Success,
            Shape = ReadModifiers(match.Groups["rest"].Value).Shape
        });
    }

    private void ReadBinding(string text)
    {
        Match match = BindingLine().Match(text);
        if (_bindings is null || !match.Success)
            throw new FormatException($"'{text}' is no binding. An example: Keyboard: <Keyboard>/w");

        string[] groups = match.Groups["groups"].Value.Split(';', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);
        Modifiers modifiers = ReadModifiers(match.Groups["rest"].Value);
        CompositeKind kind = match.Groups["kind"].Success ? Enum.Parse<CompositeKind>(match.Groups["kind"].Value, ignoreCase: true) : CompositeKind.None;
        AddBinding(match.Groups["name"].Value, match.Groups["path"].Value, groups, modifiers, kind);

        foreach (string part in match.Groups["parts"].Value.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
        {
            string[] words = part.Split(' ', 2, StringSplitOptions.TrimEntries);
            if (words.Length < 2 || !ResolvedBinding.IsRole(kind, words[0]))
                throw new FormatException($"'{part}' is no part of a composite of this kind");
            AddBinding(words[0], words[1], groups, Modifiers.None, CompositeKind.None, isPart: true);
        }
    }

    private void AddBinding(string name, string path, string[] groups, Modifiers modifiers, CompositeKind kind, bool isPart = false)
    {
        if (path == "none")
            path = "";
        if (path.Length > 0)
            ControlPath.Parse(path);

        InputAction action = _actions![^1];
        _bindings!.Add(new InputBinding
        {
            Id = BindingId(action.Id, _bindings.Count),
            Action = action.Name,
            Name = name,
            Path = path,
            Groups = groups,
            Composite = kind,
            IsPart = isPart,
            Shape = modifiers.Shape,
            PerformsOnRelease = modifiers.PerformsOnRelease,
            PressPoint = modifiers.PressPoint
        });
    }

    /// <summary>The GUID of a binding is derived from the action's GUID and the binding's index.</summary>
    private static Guid BindingId(Guid action, int index)
    {
        byte[] bytes = action.ToByteArray();
        bytes[0] ^= (byte)(index + 1);
        return new Guid(bytes);
    }

    private static Modifiers ReadModifiers(string text)
    {
        Modifiers modifiers = Modifiers.None;
        foreach (Match match in Modifier().Matches(text))
        {
            float[] numbers = [.. match.Groups["numbers"].Value.Split(',', StringSplitOptions.RemoveEmptyEntries).Select(n => float.Parse(n, CultureInfo.InvariantCulture))];
            ValueShape shape = modifiers.Shape;
            modifiers = match.Groups["word"].Value switch
            {
                "scale" when numbers.Length > 0 => modifiers with { Shape = shape with { Scale = shape.Scale * new Vector2(numbers[0], numbers[^1]) } },
                "invertY" => modifiers with { Shape = shape with { Scale = shape.Scale * new Vector2(1, -1) } },
                "deadzone" => modifiers with { Shape = shape with { HasRestZone = true } },
                "pressRelease" => modifiers with { PerformsOnRelease = true, PressPoint = numbers.Length > 0 ? numbers[0] : modifiers.PressPoint },
                var unknown => throw new FormatException($"nobody knows the modifier '{unknown}'")
            };
        }

        return modifiers;
    }

    [GeneratedRegex(
        @"^(?<name>\w+)\s+(?<id>[0-9a-fA-F-]+)\s+(?<type>Button|Value|PassThrough)(\s+(?<control>Button|Axis|Vector2|Vector3|Quaternion))?(\s+(?<check>check))?(?<rest>.*)$")]
    private static partial Regex ActionLine();

    [GeneratedRegex("""^(?<groups>[^:]*):\s*((?<kind>axis|vector|modifier)\s+"(?<name>[^"]*)"\s*\((?<parts>[^)]*)\)|(?<path>\S+))(?<rest>.*)$""")]
    private static partial Regex BindingLine();

    [GeneratedRegex(@"(?<word>[^\s(]+)(\((?<numbers>[^)]*)\))?")]
    private static partial Regex Modifier();

    private readonly record struct Modifiers(ValueShape Shape, bool PerformsOnRelease, float PressPoint)
    {
        public static readonly Modifiers None = new(ValueShape.None, false, InputBinding.DefaultPressPoint);
    }
}
