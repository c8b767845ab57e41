namespace Vantrel.Core.Data;

/// <summary>A part with an imported model. The design contains the bytes of the model's file.</summary>
[StoredName("Vantrel.Core.Data.DIYThirdPartyData")]
public sealed class DIYThirdPartyData : DIYBaseData
{
    public override DIYDataEnum GetDataType() => DIYDataEnum.Item;

    public override bool GetIsModuleReady() => true;

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty() => new DIYUserCustomizeThirdPartyProperty();

    /// <summary>The file's bytes, without the metadata of its photos. Null if the file cannot be read, or is too large for a design.</summary>
    /// <param name="filePath">Path of the model's file. On phones, it is relative to the folder "Installs" in the mod folder.</param>
    public static async Task<byte[]?> AsyncImportMesh(string filePath)
    {
        if (filePath.Length == 0)
            return null;

        if (GameDataManager.isMobile)
        {
            string folder = Path.GetFullPath(Path.Combine(AssetBundleManager.GetModDir().FullName, ResourceConsts.INSTALLS_DIR));
            filePath = Path.GetFullPath(Path.Combine(folder, filePath));
            if (!filePath.StartsWith(folder + Path.DirectorySeparatorChar, StringComparison.Ordinal))
                return null;
        }

        return await Work.Run(() => ReadModel(filePath), "reading a model");
    }

    private static byte[]? ReadModel(string path)
    {
        try
        {
            // A larger file could not be stored in a design.
            if (new FileInfo(path) is not { Exists: true, Length: <= Wire.MaxRecordLength })
                return null;

            // Other players get the file with the design.
            byte[] model = RetryingFile.ReadAllBytes(path);
            GlbPhotos.RemoveMetadata(model);
            return model;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    public override async Task AsyncBuildInstance(DIYRuntimeBindingData binding, bool isBindComponents)
    {
        DIYBaseReference reference = binding.reference!;
        MeshRenderer[] before = reference.renderers;
        await AsyncLoadMesh(binding.rule, (DIYThirdPartyReference)reference);
        if (isBindComponents)
            return;

        // The meshes have changed, so update the boxes for picking the part.
        if (reference.renderers != before)
            reference.RefreshBound(binding);
        reference.ShowArmour();
    }

    /// <summary>
    /// Loads the model stored in the rule, unless it is loaded already. After an import was undone, there is no model to load.
    /// </summary>
    public async Task AsyncLoadMesh(DIYUserDefined.Rule rule, DIYThirdPartyReference reference)
    {
        if (!rule.GetCustomProperties(out DIYUserCustomizeThirdPartyProperty? property) || !rule.TryGetCustomBuffer(out byte[]? buffer))
            reference.CheckIfRefreshNode("");
        else if (reference.CheckIfRefreshNode(property.modelPath.GetValue(), buffer))
            await reference.AsyncLoadModel(buffer);
    }
}
