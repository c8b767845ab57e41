/*
 * Runs for the form fields in the pages and copies the posted values into their output. Inputs and
 * textareas are filled directly. A select cannot mark its choice itself, so it leaves the posted
 * value in the Items of its context, where its options find it and compare it with their own
 * value.
 */
using Microsoft.AspNetCore.Mvc.Rendering;
using Microsoft.AspNetCore.Mvc.ViewFeatures;
using Microsoft.AspNetCore.Razor.TagHelpers;
using Microsoft.Extensions.Primitives;

namespace Vantrel.Server;

/// <summary>
/// Refills the texts and lists of a form with the visitor's input when the page comes back with a problem. Pages need do nothing for it.
/// </summary>
[HtmlTargetElement("input", Attributes = Name, TagStructure = TagStructure.WithoutEndTag)]
[HtmlTargetElement("textarea", Attributes = Name)]
[HtmlTargetElement("select", Attributes = Name)]
[HtmlTargetElement("option", Attributes = Value, ParentTag = "select")]
public sealed class RefillFormTagHelper : TagHelper
{
    private const string Name = "name", Value = "value", Selected = "selected";

    [ViewContext, HtmlAttributeNotBound]
    public ViewContext Page { get; set; } = null!;

    public override void Process(TagHelperContext field, TagHelperOutput output)
    {
        if (field.TagName == "option")
        {
            // The select is processed before its options, and Items set there reach only its
            // children, so the choice does not affect other lists.
            if (field.Items.TryGetValue(typeof(RefillFormTagHelper), out object? chosen) && Read(field, Value) == (string)chosen)
                output.Attributes.SetAttribute(Selected, Selected);
            return;
        }

        HttpRequest request = Page.HttpContext.Request;
        // On a plain GET there is no form, and a field that was not posted keeps what the page
        // gave it.
        if (!request.HasFormContentType || !request.Form.TryGetValue(Read(field, Name), out StringValues all))
            return;

        // Several values under one name are joined with commas. SetContent encodes the text, so
        // markup in it is shown and not run. Passwords are left out so that they are not written
        // into the page; hidden fields keep the page's value, and the value of a checkbox does not
        // say whether it is ticked.
        string typed = all.ToString();
        if (field.TagName == "select")
            field.Items[typeof(RefillFormTagHelper)] = typed;
        else if (field.TagName == "textarea")
            output.Content.SetContent(typed);
        else if (Read(field, "type") is not ("password" or "file" or "hidden" or "checkbox"))
            output.Attributes.SetAttribute(Value, typed);
    }

    /// <summary>
    /// A missing attribute reads as empty text, so an input without a type is refilled like a text
    /// field.
    /// </summary>
    private static string Read(TagHelperContext field, string attribute) => field.AllAttributes[attribute]?.Value.ToString() ?? "";
}
