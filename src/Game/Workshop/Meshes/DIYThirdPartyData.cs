namespace Vantrel.Core.Data;

/// <summary>Takes a model that the player brings along. The file's bytes travel inside the design.</summary>
[StoredName("Vantrel.Core.Data.DIYThirdPartyData")]
public sealed class DIYThirdPartyData : DIYBaseData
{
    public override DIYDataEnum GetDataType() => DIYDataEnum.Item;

    public override bool GetIsModuleReady() => true;

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty() => new DIYUserCustomizeThirdPartyProperty();

    /// <summary>The file's bytes. Null without a path or a file, or if it cannot be read now.</summary>
    /// <param name="filePath">On phones below "Installs" in the mod folder.</param>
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
            // A longer one could not be stored in a design.
            return new FileInfo(path) is { Exists: true, Length: <= Wire.MaxRecordLength } ? RetryingFile.ReadAllBytes(path) : null;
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

        // The file has brought new meshes, by which a click has to find the part.
        if (reference.renderers != before)
            reference.RefreshBound(binding);
        reference.ShowArmour();
    }

    /// <summary>Builds the model that the rule holds, if it is not there yet. An undone import leaves none.</summary>
    public async Task AsyncLoadMesh(DIYUserDefined.Rule rule, DIYThirdPartyReference reference)
    {
        if (!rule.GetCustomProperties(out DIYUserCustomizeThirdPartyProperty? property) || !rule.TryGetCustomBuffer(out byte[]? buffer))
            reference.CheckIfRefreshNode("");
        else if (reference.CheckIfRefreshNode(property.modelPath.GetValue(), buffer))
            await reference.AsyncLoadModel(buffer);
    }
}
