namespace Vantrel.ContentBuilder;

/// <summary>What a part is made of; the paint shop knows how each one looks and wears.</summary>
public enum Surface : byte
{
    Paint, Steel, Rubber, Track, Wood, Glass, Dark, Canvas, Rope,
    Plaster, Brick, Stone, Boards, Tiles, Slate,
    Iron, Rust
}
