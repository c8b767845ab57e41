using Microsoft.AspNetCore.Mvc.ModelBinding.Metadata;

namespace Vantrel.Server;

/// <summary>A field that a visitor leaves empty is an empty text for the page, not a missing one.</summary>
public sealed class EmptyStringMetadataProvider : IDisplayMetadataProvider
{
    public void CreateDisplayMetadata(DisplayMetadataProviderContext context) => context.DisplayMetadata.ConvertEmptyStringToNull = false;
}
