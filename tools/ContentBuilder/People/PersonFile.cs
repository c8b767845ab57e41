namespace Vantrel.ContentBuilder;

/// <summary>A file of <c>content/people</c>. Colours are written as on the web, "#4a5238".</summary>
public sealed record PersonFile
{
    public required string Name { get; init; }

    /// <summary>Height in metres, without headgear.</summary>
    public float Height { get; init; } = Skeleton.Height;

    /// <summary>"cap" is of leather and has goggles, "padded" has ribs, "shell" is hard and has a microphone. With a kit: "skirted" or "dome" of steel, or a "sidecap".</summary>
    public required string Helmet { get; init; }

    public required string HelmetColour { get; init; }
    public required string Jacket { get; init; }
    public required string Trousers { get; init; }

    /// <summary>Colour of the scarf. For a soldier with a kit, that of the blanket or tent sheet.</summary>
    public required string Scarf { get; init; }

    /// <summary>Makes the person a soldier on foot, with a "pack" or a "sack" on the back.</summary>
    public string? Kit { get; init; }

    /// <summary>Weapon that the person holds in the picture: a file of <c>content/weapons</c>.</summary>
    public required string Weapon { get; init; }

    /// <summary>Colour of the bags of the kit.</summary>
    public string Canvas { get; init; } = "#7a7252";

    /// <summary>Gives each bone rotated axes, as in avatars from other tools. The person must look and move as without them.</summary>
    public bool TurnedBones { get; init; }

    /// <summary>Colour of gloves, belt and boots.</summary>
    public required string Leather { get; init; }

    /// <summary>Colour of the tabs on collar and shoulders, and of a side cap's badge.</summary>
    public required string Insignia { get; init; }

    public required string Skin { get; init; }
    public required string Hair { get; init; }
    public required string Eyes { get; init; }

    /// <summary>Strength of the stubble, from 0 for a clean shave to 1.</summary>
    public float Stubble { get; init; }

    public bool Moustache { get; init; }

    /// <summary>How wide jaw and nose are; 1 is the usual.</summary>
    public float Jaw { get; init; } = 1;

    public float Nose { get; init; } = 1;

    /// <summary>GUID of a plain model without expressions and springs, which is made as well.</summary>
    public string? PlainModel { get; init; }

    /// <summary>Converts a colour to linear light.</summary>
    public static Vector3 Paint(string colour) =>
        Color.TryParse(colour, out Color parsed) ? ((Vector4)parsed.Linear).AsVector3() : throw new ContentException($"'{colour}' is not a colour. Write it like \"#4a5238\".");
}
