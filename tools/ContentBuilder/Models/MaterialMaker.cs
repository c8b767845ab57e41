using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Writes the materials of baked surfaces, with colours, relief and masks.</summary>
public sealed class MaterialMaker(BundleBuilder bundle)
{
    /// <param name="bake">Makes one of the surface's textures.</param>
    /// <returns>A reference to the material.</returns>
    public JsonObject Add(string name, Func<Func<Texel, Vector2, Vector4>, Picture> bake, string shader = "lit", TextureWrap wrap = TextureWrap.Clamp)
    {
        Picture colours = bake((texel, _) => new Vector4(texel.Colour, 1));
        Picture normals = bake((_, slope) => TextureCompressor.NormalFrom(slope));
        Picture masks = bake((texel, _) => new Vector4(texel.Occlusion, texel.Roughness, texel.Metal, texel.PaintMask));
        return bundle.Add($"{name}.mat.json", new JsonObject
        {
            ["shader"] = shader,
            ["values"] = new JsonObject
            {
                ["_BaseMap"] = bundle.Add($"{name}-base.dds", TextureCompressor.Colour(name, colours, wrap)),
                ["_BumpMap"] = bundle.Add($"{name}-normal.dds", TextureCompressor.Normals(name, normals, wrap)),
                ["_MaskMap"] = bundle.Add($"{name}-mask.dds", TextureCompressor.Mask(name, masks, wrap))
            },
            ["keywords"] = shader == "lit" ? new JsonArray("_ENABLE_NORMAL", "_ENABLE_MASK") : new JsonArray("_ENABLE_NORMAL")
        });
    }
}
