using Microsoft.AspNetCore.Mvc.ModelBinding.Metadata;

namespace Vantrel.Server;

/// <summary>Binds an empty form field as an empty text, not as null.</summary>
public sealed class EmptyStringMetadataProvider : IDisplayMetadataProvider
{
    public void CreateDisplayMetadata(DisplayMetadataProviderContext context) => context.DisplayMetadata.ConvertEmptyStringToNull = false;
}
