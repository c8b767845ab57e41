string output = args is ["build", var folder, ..] ? folder : "out/game";
Directory.CreateDirectory(Path.Combine(output, "data"));
