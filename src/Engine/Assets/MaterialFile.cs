/*
 * Builds a Material from parsed JSON in two steps. Read lets RecordConverter fill a Content with
 * shader, queue and keywords, and finds the shader first, since the Material is constructed from
 * it. It then walks "values" in the raw JSON, where Set chooses number, vector or texture by the
 * kind of the JSON value, without asking the shader. A shader that is not found, or a value of
 * another kind, ends in a BadDataException.
 */
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>
/// Reads *.mat.json: <c>{"shader": "lit", "queue": 3000, "keywords": ["_ENABLE_NORMAL"], "values": {"_Smoothness": 0.5,
/// "_BaseColor": [1, 0.9, 0.8, 1], "_BaseMap": {"$ref": "#hull.dds"}}}</c>. Only the shader must be there: one of the game's by its name, or
/// one from a bundle, as "#glow.shader.json" or "glow.shader".
/// </summary>
internal static class MaterialFile
{
    public static Material Read(string name, JsonElement json, IReferenceResolver resolver)
    {
        var file = (Content)new RecordConverter(typeof(Content)).Read(json, null, resolver)!;
        Shader shader = (IsReference(file.shader) ? (Shader?)resolver.Find(file.shader, typeof(Shader)) : Shaders.Find(file.shader)) ??
            throw new BadDataException($"there is no shader '{file.shader}'");
        var material = new Material(shader) { Name = name, Queue = file.queue };
        foreach (string keyword in file.keywords)
            material.SetKeyword(keyword, true);
        // Without "values", or if it is no object, the material is returned with no property set
        // here, and no error.
        if (json.TryGetProperty("values", out JsonElement values) && values.ValueKind == JsonValueKind.Object)
        {
            foreach (JsonProperty value in values.EnumerateObject())
                Set(material, ShaderProperty.Id(value.Name), value.Value, resolver);
        }

        return material;
    }

    private static void Set(Material material, ShaderProperty property, JsonElement value, IReferenceResolver resolver)
    {
        switch (value.ValueKind)
        {
            case JsonValueKind.Number:
                material.Set(property, Number(value));
                break;
            case JsonValueKind.Array when value.GetArrayLength() <= 4:
                // Three numbers get a fourth of 1, so [1, 0.9, 0.8] becomes (1, 0.9, 0.8, 1). With
                // any other count the missing parts stay 0: [2, 3] becomes (2, 3, 0, 0). Arrays of
                // five or more go to the exception below, as they would overrun the vector.
                Vector4 vector = value.GetArrayLength() == 3 ? Vector4.UnitW : default;
                int part = 0;
                foreach (JsonElement number in value.EnumerateArray())
                    vector[part++] = Number(number);
                material.Set(property, vector);
                break;
            // Null is read as a texture too, so it does not reach the exception.
            case JsonValueKind.Object or JsonValueKind.Null:
                material.Set(property, (Texture?)RecordJson.Read(value, typeof(Texture), resolver));
                break;
            default:
                throw new BadDataException($"{property} is no number, no colour and no texture");
        }
    }

    private static bool IsReference(string shader) => shader.Contains(".shader", StringComparison.Ordinal);

    private static float Number(JsonElement value) => (float)RecordJson.Read(value, typeof(float))!;

    private sealed class Content
    {
        public string shader = "";
        public int queue = 0;
        public List<string> keywords = [];
    }
}
