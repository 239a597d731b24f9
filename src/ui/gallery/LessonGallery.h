#pragma once

/// Registers the arrows and other pointers of lessons as the scene "Gallery/Lesson".
void RegisterLessonGallery();
