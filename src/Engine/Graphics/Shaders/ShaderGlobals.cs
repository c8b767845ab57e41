using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>Uniforms that every shader may read by name, such as those of the wind, the clouds and the sea.</summary>
public static class ShaderGlobals
{
    private static readonly Dictionary<ShaderProperty, GlobalValue> Values = [];
    private static readonly Dictionary<ShaderProperty, Texture?> Textures = [];
    private static readonly HashSet<string> Keywords = [];

    /// <summary>Changes when all materials of a shader may need other variants.</summary>
    internal static int KeywordVersion { get; private set; }

    public static void Set(ShaderProperty property, float value) => Set(property, new Vector4(value, 0, 0, 0));
    public static void Set(ShaderProperty property, Vector4 value) => Set(property, new ReadOnlySpan<Vector4>(in value));
    public static void Set(ShaderProperty property, Color value) => Set(property, (Vector4)value.Linear);

    public static void Set(ShaderProperty property, in Matrix4x4 value) =>
        Set(property, MemoryMarshal.Cast<Matrix4x4, Vector4>(new ReadOnlySpan<Matrix4x4>(in value)));

    /// <summary>Sets an array of vectors.</summary>
    public static void Set(ShaderProperty property, ReadOnlySpan<Vector4> values)
    {
        if (!Values.TryGetValue(property, out GlobalValue? global))
            Values.Add(property, global = new GlobalValue());

        if (global.Data.Length != values.Length)
            global.Data = new Vector4[values.Length];
        else if (values.SequenceEqual(global.Data))
            return;

        values.CopyTo(global.Data);
        global.Version++;
    }

    public static void SetTexture(ShaderProperty property, Texture? value) => Textures[property] = value;

    public static void SetKeyword(string keyword, bool on)
    {
        if (on ? Keywords.Add(keyword) : Keywords.Remove(keyword))
            KeywordVersion++;
    }

    public static bool HasKeyword(string keyword) => Keywords.Contains(keyword);

    internal static void InvalidateVariants() => KeywordVersion++;

    /// <summary>The first vector of a value; zero if it was never set.</summary>
    public static Vector4 Get(ShaderProperty property) => Find(property)?.Data is [var first, ..] ? first : Vector4.Zero;

    internal static GlobalValue? Find(ShaderProperty property) => Values.GetValueOrDefault(property);
    public static Texture? FindTexture(ShaderProperty property) => Textures.GetValueOrDefault(property);

    internal sealed class GlobalValue
    {
        public Vector4[] Data = [];
        public int Version = 1;
    }
}
