namespace Vantrel.Engine;

/// <summary>The name of a shader's parameter as a number: quick to compare and to look up.</summary>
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

public enum ShaderPropertyKind { Float, Vector, Color, Texture, State }

/// <summary>A parameter as the shader file declares it, with its value in a new material.</summary>
public sealed record ShaderPropertyInfo(ShaderProperty Id, ShaderPropertyKind Kind, Vector4 Default);

/// <summary>What a shader file says: parameters, keywords, passes. It is the same with and without a graphics card.</summary>
public sealed class Shader : EngineObject
{
    public int Queue { get; init; } = 2000;
    public IReadOnlyList<ShaderPropertyInfo> Properties { get; init; } = [];
    public IReadOnlyList<string> Keywords { get; init; } = [];

    /// <summary>What the graphics device keeps for this shader.</summary>
    internal object? DeviceData { get; set; }
}
