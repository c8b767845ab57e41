using System.Collections.Concurrent;

namespace Vantrel.Engine;

/// <summary>The name of an animator's parameter, interned as a number. Look it up once and keep it.</summary>
public readonly record struct AnimatorProperty(int Number)
{
    private static readonly ConcurrentDictionary<string, int> Numbers = new();
    private static int _count;

    public static AnimatorProperty Id(string name) => new(Numbers.GetOrAdd(name, static _ => Interlocked.Increment(ref _count)));
}

/// <summary>Present values of one animator's parameters. Those that its controller lacks stay 0.</summary>
internal sealed class AnimatorValues
{
    private readonly Dictionary<AnimatorProperty, float> _values = [];
    private readonly HashSet<AnimatorProperty> _triggers = [];

    public AnimatorValues(List<AnimatorParameter> parameters)
    {
        foreach (AnimatorParameter parameter in parameters)
        {
            _values[AnimatorProperty.Id(parameter.Name)] = parameter.Value;
            if (parameter.Kind == AnimatorParameterKind.Trigger)
                _triggers.Add(AnimatorProperty.Id(parameter.Name));
        }
    }

    public float this[AnimatorProperty property]
    {
        get => _values.GetValueOrDefault(property);
        set
        {
            if (_values.ContainsKey(property) && float.IsFinite(value))
                _values[property] = value;
        }
    }

    /// <summary>Resets a trigger after a transition has used it.</summary>
    public void ConsumeTrigger(AnimatorProperty property)
    {
        if (_triggers.Contains(property))
            _values[property] = 0;
    }
}
