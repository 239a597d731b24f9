#pragma once

/// Registers the pointers of lessons as the scene "Gallery/Lesson".
void RegisterLessonGallery();
