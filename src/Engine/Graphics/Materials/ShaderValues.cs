namespace Vantrel.Engine;

/// <summary>Values of a shader's parameters by name: those of a material, or the overrides of one renderer.</summary>
public sealed class ShaderValues
{
    // An array, because most renderers have one value or none: a wreck would carry hundreds of dictionaries.
    private (ShaderProperty Property, Vector4 Value)[] _numbers = [];
    private Dictionary<ShaderProperty, Texture?>? _textures;

    public bool IsEmpty => _numbers.Length == 0 && !HasTextures;

    /// <summary>Changes with every value, so that the renderer repacks only what is new.</summary>
    public int Version { get; private set; }

    /// <summary>Changes with the values that decide which items can be drawn together.</summary>
    internal int BatchVersion { get; private set; }

    internal bool HasTextures => _textures is { Count: > 0 };

    public void Set(ShaderProperty property, float value) => Set(property, new Vector4(value, 0, 0, 0));
    public void Set(ShaderProperty property, Color value) => Set(property, (Vector4)value);

    public void Set(ShaderProperty property, Vector4 value)
    {
        int at = Find(property);
        if (at >= 0 && _numbers[at].Value == value)
            return;

        Put(at, property, value);
        Version++;
        if (DrawState.IsStateProperty(property))
            BatchVersion++;
    }

    public void Set(ShaderProperty property, Texture? value)
    {
        _textures ??= [];
        if (_textures.TryGetValue(property, out Texture? old) && old == value)
            return;

        _textures[property] = value;
        Version++;
        BatchVersion++;
    }

    /// <summary>Removes all values.</summary>
    public void Clear()
    {
        if (IsEmpty)
            return;

        _numbers = [];
        _textures?.Clear();
        Version++;
        BatchVersion++;
    }

    public bool TryGet(ShaderProperty property, out Vector4 value)
    {
        int at = Find(property);
        value = at >= 0 ? _numbers[at].Value : default;
        return at >= 0;
    }

    public bool TryGet(ShaderProperty property, out Texture? value)
    {
        value = null;
        return _textures is not null && _textures.TryGetValue(property, out value);
    }

    internal void CopyTo(ShaderValues target)
    {
        foreach ((ShaderProperty property, Vector4 value) in _numbers)
            target.Put(target.Find(property), property, value);
        foreach ((ShaderProperty property, Texture? value) in _textures ?? [])
            (target._textures ??= [])[property] = value;
        target.Version++;
        target.BatchVersion++;
    }

    private int Find(ShaderProperty property)
    {
        for (int i = 0; i < _numbers.Length; i++)
        {
            if (_numbers[i].Property == property)
                return i;
        }

        return -1;
    }

    private void Put(int at, ShaderProperty property, Vector4 value)
    {
        if (at >= 0)
            _numbers[at].Value = value;
        else
            _numbers = [.. _numbers, (property, value)];
    }
}
