/*
 * Builds a new material from a source: it picks a target material by shader type, copies it, and
 * moves the source's textures and colour into the copy. One Conversion serves a whole call of
 * Apply, which runs Convert for sources that have neither a finished copy nor an override shader.
 * The target is cached and shared, so changes go only to the copy. Uploads come last, because they
 * cover just the textures that the copy holds by then.
 */
namespace Vantrel.Core.AssetSystem;

// Converts one material to the renderer's shaders.
public sealed partial class AssetShaderManager
{
    private sealed class Conversion(Dictionary<Material, CoreRPMatParam> matParams, eCoreRPShaderType defaultType, bool isSmoothness)
    {
        private const int UploadPriority = 1;
        private const float DefaultSmoothness = 0.5f;

        private static readonly ShaderProperty DefaultSmooth = ShaderProperty.Id("_DefaultSmooth");

        public async Task<Material> Convert(Material source)
        {
            // Without an entry the default type applies, and the steps for glass and custom
            // channels are skipped, since their values come from the entry.
            CoreRPMatParam? param = matParams.GetValueOrDefault(source);
            eCoreRPShaderType type = param?.coreRPShaderType ?? defaultType;
            CustomShaderData? custom = null;
            Material? target = null;
            if (CustomGuidOf(type, param) is { Length: > 0 } guid)
            {
                // If this yields null, the error message below also assigns type, so the default
                // type chooses both the target and the later branch. Example: a Custom source with
                // an unknown guid and the default Lit gets lit.mat, and its channels are not
                // applied.
                target = await ShaderMaterialManager.Instance.AsyncLoadCustomShaderMaterial(guid);
                if (target is null)
                    ResourceLog.Error($"Fallback to default shader type {type = defaultType} of {guid}");
                else
                    custom = ShaderMaterialManager.Instance.GetVerifiedCustomShaderData(guid);
            }

            target ??= await GetDefaultTargetMaterial(type);
            if (target is null)
            {
                // Apply renames the result and may list it for DestroyOwnedMaterials, so even here
                // it must be a copy, not the source.
                ResourceLog.Error($"Failed to resolve target material for shader type {type}, skipping {source.Name}");
                return new Material(source);
            }

            var copy = new Material(target);
            CopyProperties(source, copy, custom);
            // These steps must follow CopyProperties, because they overwrite some of its values,
            // such as _BaseColor for glass.
            if (type == eCoreRPShaderType.VehicleCamouflage)
                SetPaint(copy, param?.vehicleCamoflageMatParam is { hasMask: true } own ? own.maskTex : GetTexture(source, MaskMapID));
            else if (type == eCoreRPShaderType.Transparency && param is not null)
                SetGlass(copy, param.transparencyMatParam);
            else if (type == eCoreRPShaderType.Custom && param is not null)
                SetChannels(copy, param.customNatParam, custom);

            BeginUploads(copy);
            return copy;
        }

        /// <summary>
        /// Null leads to the default target. Camouflage gets null under Sorrel, while Custom has a
        /// separate guid for each of the two pipelines.
        /// </summary>
        private static string? CustomGuidOf(eCoreRPShaderType type, CoreRPMatParam? param) => (type, GameDataManager.GetCurRenderPiplineType) switch
        {
            (eCoreRPShaderType.VehicleCamouflage, not ERenderPiplineType.Sorrel) =>
                CommonDataManager.Instance.GetRPNGraphic() is { vehicleShader: EVehicleShader.Custom } chosen ? chosen.vehicleShaderOverrideGuid : null,
            (eCoreRPShaderType.Custom, ERenderPiplineType.Sorrel) => param?.customNatParam.lumexMaterialGuid,
            (eCoreRPShaderType.Custom, ERenderPiplineType.RPN) => param?.customNatParam.rpnMaterialGuid,
            _ => null
        };

        /// <summary>A colour or normal map that is missing in the source is cleared in the copy, too.</summary>
        private static void CopyProperties(Material source, Material copy, CustomShaderData? custom)
        {
            Texture? normals = GetTexture(source, BumpMapID);
            // _BaseMap wins over _MainTex. A source with only _MainTex has that texture stored
            // under _BaseMap, or under the name that the custom shader gives.
            copy.Set(Named(custom?.customMainTexName, BaseMapID), GetTexture(source, BaseMapID) ?? GetTexture(source, MainTexID));
            copy.Set(Named(custom?.customNormalTexName, BumpMapID), normals);
            copy.Set(Named(custom?.customBaseColor, BaseColorID),
                source.Has(BaseColorID) ? source.GetColor(BaseColorID) : source.Has(MainColorID) ? source.GetColor(MainColorID) : Color.White);
            if (custom is not null)
                copy.Set(Named(custom.customMaskTexName, MaskMapID), GetTexture(source, MaskMapID));
            // Switched on or off, so that the keyword matches the source whatever state the target
            // had.
            if (HasKeyword(copy, KeywordEnableNormal))
                copy.SetKeyword(KeywordEnableNormal, normals is not null);

            static ShaderProperty Named(string? name, ShaderProperty fallback) => name is null ? fallback : ShaderProperty.Id(name);
        }

        private static Texture? GetTexture(Material material, ShaderProperty property) => material.Has(property) ? material.GetTexture(property) : null;

        private void SetPaint(Material copy, Texture? mask)
        {
            // A null mask leaves _MaskMap as it is.
            copy.Set(DefaultSmooth, isSmoothness ? DefaultSmoothness : 0);
            if (mask is not null)
                copy.Set(MaskMapID, mask);
        }

        private static void SetGlass(Material copy, TransparencyMatParam glass)
        {
            copy.Set(BaseColorID, glass.color);
            copy.Set(SmoothnessID, glass.smoothness);
        }

        private static void SetChannels(Material copy, CustomNatParam channels, CustomShaderData? custom)
        {
            // Without custom data, as after a fallback, no keyword changes, but the channels below
            // are still set.
            foreach (CustomKeyword keyword in custom?.customKeywords ?? [])
            {
                if (keyword.isTextureChannelCondition)
                    copy.SetKeyword(keyword.keyword, copy.GetTexture(ShaderProperty.Id(keyword.textureChannel)) is not null);
            }

            // Channels replace what CopyProperties stored under the same name, for example
            // _BaseMap.
            foreach (CustomTextureChannel channel in channels.customTextureChannels)
                copy.Set(ShaderProperty.Id(channel.channelName), channel.channelTex);
            foreach (CustomColorChannel channel in channels.customColorChannel)
                copy.Set(ShaderProperty.Id(channel.channelName), channel.isHDRColor ? channel.hdrColor : channel.color);
        }

        /// <summary>Starts to upload the textures before the model is first seen, since it would be white for some frames.</summary>
        private static void BeginUploads(Material copy)
        {
            UploadQueue uploads = SceneHost.Current.Service<RenderPipeline>().Device.Uploads;
            foreach (ShaderPropertyInfo property in copy.Shader.Properties)
            {
                if (copy.GetTexture(property.Id) is { } texture)
                    uploads.Add(texture, UploadPriority);
            }
        }
    }
}
