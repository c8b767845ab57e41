/*
 * Turns the JSON text of a shader into a Shader with its properties, keywords and passes. The
 * outer Read parses the text and hands the root to the inner one, which reads the properties first
 * and then the passes in file order, since a pass may borrow from the first. Errors in the content
 * leave as a ShaderFileException that begins with the file name. No GLSL file is opened here:
 * passes keep only file names, and the shader keeps the source to read them from.
 */
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Thrown for a shader file with an error.</summary>
public sealed class ShaderFileException(string message, Exception? inner = null) : Exception(message, inner);

/// <summary>
/// Parses a shader's JSON file. Names and types come from here and not from the driver, so that materials behave the same with and without
/// a graphics device.
/// </summary>
internal static class ShaderFile
{
    private static readonly JsonDocumentOptions Relaxed = new() { AllowTrailingCommas = true, CommentHandling = JsonCommentHandling.Skip };

    private static readonly Dictionary<string, Vector4> PlainColors = new()
    {
        ["white"] = Vector4.One,
        ["gray"] = new Vector4(0.5f, 0.5f, 0.5f, 1),
        ["black"] = new Vector4(0, 0, 0, 1),
        ["clear"] = Vector4.Zero,
        ["normal"] = new Vector4(0.5f, 0.5f, 1, 1),

        // Default for mask textures: unoccluded, rather rough, no metal.
        ["matte"] = new Vector4(1, 0.7f, 0, 1)
    };

    /// <summary>
    /// The JSON calls report bad content by exceptions: KeyNotFoundException for a missing member,
    /// InvalidOperationException for a value of the wrong kind, FormatException for a number that
    /// does not fit. The filter turns these into one type. A ShaderFileException thrown further
    /// down is not in the list and passes unchanged, so its file name is not added twice.
    /// </summary>
    public static Shader Read(string fileName, string json, IShaderFiles files)
    {
        try
        {
            using JsonDocument document = JsonDocument.Parse(json, Relaxed);
            // The document is disposed on return, so the shader must hold only copied strings and
            // numbers, never a JsonElement or a lazy query over one.
            return Read(document.RootElement, fileName, files);
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or KeyNotFoundException or FormatException or ArgumentException)
        {
            throw new ShaderFileException($"{fileName}: {e.Message}", e);
        }
    }

    private static Shader Read(JsonElement root, string fileName, IShaderFiles files)
    {
        var properties = new List<ShaderPropertyInfo>();
        if (root.TryGetProperty("properties", out JsonElement declared))
        {
            foreach (JsonProperty property in declared.EnumerateObject())
                properties.Add(ReadProperty(property, fileName));
        }

        // ReadPass gets this list while it is still growing and so sees only the passes before its
        // own.
        var passes = new List<ShaderPass>();
        foreach (JsonElement pass in root.GetProperty("passes").EnumerateArray())
            passes.Add(ReadPass(pass, passes, fileName));

        return new Shader
        {
            Name = root.GetProperty("name").GetString()!,
            Queue = root.TryGetProperty("queue", out JsonElement queue) ? queue.GetInt32() : 2000,
            Properties = properties,
            Keywords = Texts(root, "keywords"),
            GlobalKeywords = Texts(root, "globalKeywords"),
            Passes = passes,
            Files = files
        };
    }

    /// <summary>A property is its kind, such as "texture", or the kind with the default: {"color": [1, 1, 1, 1]}.</summary>
    private static ShaderPropertyInfo ReadProperty(JsonProperty property, string fileName)
    {
        JsonElement value = property.Value;
        string kind;
        JsonElement? start = null;
        // For {"float": 0.5} the member's name gives the kind, and its value becomes the default
        // (0.5, 0, 0, 0). A plain "float" leaves start null.
        if (value.ValueKind == JsonValueKind.Object)
        {
            JsonProperty only = value.EnumerateObject().First();
            (kind, start) = (only.Name, only.Value);
        }
        else
        {
            kind = value.GetString()!;
        }

        ShaderProperty id = ShaderProperty.Id(property.Name);
        // Without a default, a colour is white, while float, vector and state are zero.
        return kind switch
        {
            "float" => new(id, ShaderPropertyKind.Float, Numbers(start)),
            "vector" => new(id, ShaderPropertyKind.Vector, Numbers(start)),
            "color" => new(id, ShaderPropertyKind.Color, start is null ? Vector4.One : Numbers(start)),
            "state" => new(id, ShaderPropertyKind.State, Numbers(start)),
            "texture" => Texture(TextureShape.Flat),
            "textureArray" => Texture(TextureShape.Array),
            "textureCube" => Texture(TextureShape.Cube),
            "textureVolume" => Texture(TextureShape.Volume),
            _ => throw new ShaderFileException(
                $"{fileName}: '{property.Name}' is a '{kind}'. There are float, vector, color, state, texture, textureArray, textureCube and textureVolume.")
        };

        ShaderPropertyInfo Texture(TextureShape shape)
        {
            // A texture's default is a colour name, not numbers: "normal" gives (0.5, 0.5, 1, 1).
            // An unknown name is an error that lists the valid ones.
            string color = start?.GetString() ?? "white";
            if (!PlainColors.TryGetValue(color, out Vector4 plain))
                throw new ShaderFileException($"{fileName}: '{property.Name}' begins as '{color}'. There are {string.Join(", ", PlainColors.Keys)}.");
            return new ShaderPropertyInfo(id, ShaderPropertyKind.Texture, plain) { Shape = shape };
        }
    }

    private static ShaderPass ReadPass(JsonElement pass, List<ShaderPass> before, string fileName)
    {
        string tag = pass.GetProperty("tag").GetString()!;
        // The first pass has nothing to borrow from, so it must name its own vertex program or the
        // check below fails.
        string? vertex = Text(pass, "vertex") ?? before.FirstOrDefault()?.Vertex;

        // "use" names a ready-made fragment program. Without "vertex", a pass has the vertex program of the first one.
        string? fragment = Text(pass, "fragment") ?? (Text(pass, "use") is { } ready ? ready + ".frag" : null);
        if (vertex is null || fragment is null)
            throw new ShaderFileException($"{fileName}: the pass '{tag}' needs \"vertex\" and \"fragment\", or \"use\".");

        // Add throws an ArgumentException if a state is named twice, which Read reports as an
        // error in the file.
        var state = new Dictionary<ShaderProperty, int>();
        if (pass.TryGetProperty("state", out JsonElement set))
        {
            foreach (JsonProperty value in set.EnumerateObject())
                state.Add(ShaderProperty.Id(value.Name), value.Value.GetInt32());
        }

        // Passes that share a tag must stand from high to low "lod", because Shader.PassFor takes
        // the first one within MaximumLod. With 300 before 0 and a maximum of 200, the second is
        // used; in the reverse order, the 300 would never be reached.
        return new ShaderPass(tag, vertex, fragment)
        {
            State = state,
            Lod = pass.TryGetProperty("lod", out JsonElement lod) ? lod.GetInt32() : 0,
            Tessellation = (Text(pass, "control"), Text(pass, "evaluation")) switch
            {
                (null, null) => null,
                ({ } control, { } evaluation) => (control, evaluation),
                _ => throw new ShaderFileException($"{fileName}: the pass '{tag}' needs both \"control\" and \"evaluation\", or neither.")
            }
        };
    }

    private static Vector4 Numbers(JsonElement? value)
    {
        if (value is not { } given)
            return default;
        if (given.ValueKind == JsonValueKind.Number)
            return new Vector4(given.GetSingle(), 0, 0, 0);

        // Components that are not given stay 0, even alpha: [1, 0.5, 0] becomes (1, 0.5, 0, 0). A
        // fifth number is out of the vector's range and throws, which Read reports.
        Vector4 result = default;
        int i = 0;
        foreach (JsonElement number in given.EnumerateArray())
            result[i++] = number.GetSingle();
        return result;
    }

    /// <summary>
    /// A member that is absent and one that is JSON null both give null, so the fallbacks in
    /// ReadPass cover both.
    /// </summary>
    private static string? Text(JsonElement of, string name) => of.TryGetProperty(name, out JsonElement value) ? value.GetString() : null;

    /// <summary>
    /// The order of the list matters, as Shader.KeywordMaskFor gives each keyword the bit of its
    /// position, with the global ones after the material's.
    /// </summary>
    private static string[] Texts(JsonElement of, string name) =>
        of.TryGetProperty(name, out JsonElement list) ? [.. list.EnumerateArray().Select(static text => text.GetString()!)] : [];
}
