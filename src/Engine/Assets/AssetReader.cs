using System.Text;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>
/// Reads bundles. Unpacking and decoding happen in the background. A bundle that holds trees must be read from the scene's thread, where
/// the references between its assets are then resolved.
/// </summary>
/// <param name="others">Finds a bundle that has been read before, by its name.</param>
public sealed class AssetReader(Func<string, Bundle?>? others = null)
{
    /// <summary>Whether textures are read without their pixels, which is enough for a game without rendering.</summary>
    public bool SkipsPixels { get; init; }

    /// <summary>Awaited before the references between assets are resolved, since that blocks the scene's thread.</summary>
    public Func<Task>? WaitForTurn { get; init; }

    /// <summary>
    /// Throws <see cref="BadDataException"/> for a damaged bundle, and the exceptions of <see cref="File"/> if it cannot be opened.
    /// </summary>
    public Task<Bundle> ReadAsync(string path) => ReadAsync(Path.GetFileName(path), () => BundleFile.Open(path));

    /// <param name="name">Name of the bundle.</param>
    /// <param name="open">Called in the background.</param>
    public async Task<Bundle> ReadAsync(string name, Func<BundleFile> open)
    {
        BundleLinker linker = await Work.Run(() =>
        {
            using BundleFile file = open();
            return Unpack(name, file);
        }, $"reading {name}");
        if (WaitForTurn is not null)
            await WaitForTurn();
        return linker.Finish();
    }

    private BundleLinker Unpack(string name, BundleFile file)
    {
        var bundle = new Bundle(name, file.Main);
        var linker = new BundleLinker(bundle, others);
        foreach (string path in file.Paths)
        {
            if (path == BundleManifest.Path)
                continue;

            try
            {
                Unpack(path, file, bundle, linker);
            }
            catch (BadDataException e)
            {
                throw new BadDataException($"{path}: {e.Message}", e);
            }
        }

        return linker;
    }

    private void Unpack(string path, BundleFile file, Bundle bundle, BundleLinker linker)
    {
        switch (Path.GetExtension(path).ToLowerInvariant())
        {
            case ".glb":
                AddModel(path, GlbReader.Read(file.ReadShared(path)), bundle);
                break;
            case ".dds":
                Add(SkipsPixels ? new Texture(DdsFile.ReadInfo(file.ReadStart(path, DdsFile.HeaderLength))) : DdsFile.Read(file.Read(path)));
                break;
            case ".png" or ".jpg":
                Add(SkipsPixels ? new Texture(ImageFile.ReadInfo(file.Read(path))) : ImageFile.Read(file.Read(path)));
                break;
            case ".heights":
                Add(HeightFieldFile.Read(file.Read(path)));
                break;
            case ".json" when path.EndsWith(".node.json", StringComparison.OrdinalIgnoreCase):
                linker.Add(path, SceneFile.Parse(file.ReadShared(path), $"{bundle.Name}, {path}"));
                break;
            case ".json" when path.EndsWith(".shader.json", StringComparison.OrdinalIgnoreCase):
                bundle.Add(path, ReadShader(path, file, bundle.Name));
                break;
            case ".json":
                using (JsonDocument json = RecordJson.Parse(file.ReadShared(path)))
                    linker.Add(path, json.RootElement.Clone());
                break;
            default:
                Add(new FileAsset(file.Read(path)));
                break;
        }

        void Add(EngineObject asset)
        {
            asset.Name = NameOf(path);
            bundle.Add(path, asset);
        }
    }

    /// <summary>
    /// Reads a shader with its programs, which lie in the same bundle or among the game's own. It is found by its path, so its name
    /// need not be unique.
    /// </summary>
    private static Shader ReadShader(string path, BundleFile file, string owner)
    {
        Dictionary<string, string> texts = file.Paths.Where(PackageShaderFiles.IsProgram).ToDictionary(static text => text, text => Encoding.UTF8.GetString(file.Read(text)));
        try
        {
            return ShaderFile.Read(path, Encoding.UTF8.GetString(file.Read(path)), new PackageShaderFiles(owner, texts));
        }
        catch (ShaderFileException e)
        {
            throw new BadDataException(e.Message, e);
        }
    }

    private static void AddModel(string path, GlbModel model, Bundle bundle)
    {
        foreach (EngineObject asset in MeshesOf(model.Roots).Distinct().Concat<EngineObject>(model.Clips))
        {
            bundle.Add(path, asset);
            bundle.Add($"{path}/{asset.Name}", asset);
        }
    }

    private static IEnumerable<Mesh> MeshesOf(List<GlbNode> nodes) =>
        nodes.SelectMany(static node => node.Mesh is { } mesh ? MeshesOf(node.Children).Prepend(mesh) : MeshesOf(node.Children));

    /// <summary>"paint/hull.mat.json" is called "hull". A dot before a digit belongs to the name: "7.62 mm".</summary>
    internal static string NameOf(string path)
    {
        string file = Path.GetFileName(path);
        for (int dot = 1; dot < file.Length - 1; dot++)
        {
            if (file[dot] == '.' && !char.IsAsciiDigit(file[dot + 1]))
                return file[..dot];
        }

        return file;
    }
}
