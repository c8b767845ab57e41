namespace Vantrel.Engine;

/// <summary>Name of a shader parameter, interned as a number: quick to compare and to look up.</summary>
public readonly record struct ShaderProperty(int Number)
{
    private static readonly Lock Gate = new();
    private static readonly Dictionary<string, int> Numbers = [];
    private static readonly List<string> Names = [""];

    public string Name
    {
        get
        {
            lock (Gate)
                return Names[Number];
        }
    }

    public static ShaderProperty Id(string name)
    {
        lock (Gate)
        {
            if (!Numbers.TryGetValue(name, out int number))
            {
                number = Names.Count;
                Numbers.Add(name, number);
                Names.Add(name);
            }

            return new ShaderProperty(number);
        }
    }

    public override string ToString() => Name;
}

/// <summary><see cref="State"/> is not passed to the shader, but sets culling, depth test or blending; see <see cref="DrawState"/>.</summary>
public enum ShaderPropertyKind { Float, Vector, Color, Texture, State }

/// <summary>
/// A parameter as the shader file declares it, with its default. For a texture, the default is the colour that is shown while the material
/// has none.
/// </summary>
public sealed record ShaderPropertyInfo(ShaderProperty Id, ShaderPropertyKind Kind, Vector4 Default)
{
    public TextureShape Shape { get; init; }
}
